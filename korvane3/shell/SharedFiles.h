// Puts in place what the program writes beside or reads from the shared folder: at the first start, and again when it was lost.
#pragma once

void prepareSharedFiles();

// Makes the catalog, also in place of a damaged one. False: that can't be done, and the user knows why.
bool prepareCatalog();
