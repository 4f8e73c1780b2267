#pragma once

// Whoever reads it to its end never comes there. Of the system's files that is the map of a process's memory, which says it is empty and
// gives hundreds of gigabytes: a stranger's project can name it as its picture. In a folder of several users anybody can give a file
// any length, and as long as nothing is in it, it takes no room: such a file of more than 4 GB counts, too.
bool isEndless (int file);
