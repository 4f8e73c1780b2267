/*
 * Opens a file read-only through byName(), or returns -1 when isOutOfReach() refuses.
 */
#include <toolkit/RegularFile.h>
#include <toolkit/CallsByName.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>

int openRegularFile (const char* path)    { return isOutOfReach (path) ? -1 : byName().open (path, O_RDONLY); }
