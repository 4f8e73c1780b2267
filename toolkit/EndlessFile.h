#pragma once

// True for the map of a process's memory: a regular file that says it is empty and gives hundreds of gigabytes. A stranger's project can
// name it as one of its pictures. All others of the system's files come to an end.
bool isEndless (int file);
