// A lock on an open file that the kernel frees when its process has gone, however that ended.
#pragma once

namespace desktop::processLock
{
    bool take (int file);      // false: another one holds it. Where the file system knows no locks, everybody may go on
    bool isHeld (int file);    // by another, or by this process through another opening of the file

    // Several may hold the same byte. For files that are open for reading.
    void holdByte (int file, int byte);
    bool isByteHeld (int file, int byte);    // by another
}
