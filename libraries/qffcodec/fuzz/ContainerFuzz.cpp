// Throws damaged containers at their reader. With the package libclang-rt-14-dev installed:
//
//     ./prepare build -- qffcodec_fuzz
//     build/bin/qffcodec_fuzz -max_total_time=300 NEW_FOLDER libraries/qffcodec/tests/files/containers
//
// Inputs that found something belong into that second folder, whose files every test run reads.
#include <qffcodec/fuzz/ReadEverything.h>

namespace
{
    struct WorkFolder
    {
        WorkFolder()    { folder.createDirectory(); }
        ~WorkFolder()   { folder.deleteRecursively(); }

        const juce::File folder = juce::File ("/dev/shm").getNonexistentChildFile ("qffcodec-fuzz", {});
    };
}

extern "C" int LLVMFuzzerTestOneInput (const uint8_t* data, size_t size)
{
    static const WorkFolder work;
    readEverything (work.folder, data, size);
    return 0;
}
