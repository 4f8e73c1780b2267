#pragma once

// Opens a file for reading, but only a regular one: a named pipe would wait for its writer for ever, and a device give bytes without end.
// Below 0: errno tells why. The toolkit's streams open with it, and so does whatever reads by other means.
int openRegularFile (const char* path);
