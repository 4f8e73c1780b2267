// Throws damaged containers at their reader. With the package libclang-rt-14-dev installed:
//
//     ./prepare build -- qffcodec_fuzz
//     build/bin/qffcodec_fuzz -max_total_time=300 NEW_FOLDER libraries/qffcodec/tests/files/containers
//
// Inputs that found something belong into that second folder, whose files every test run reads.
#include <qffcodec/fuzz/ReadEverything.h>
#include <unistd.h>

extern "C" int LLVMFuzzerTestOneInput (const uint8_t* data, size_t size)
{
    // Made anew each time, as the fuzzer ends without destroying anything.
    const juce::File folder ("/dev/shm/qffcodec-fuzz-" + juce::String (getpid()));
    folder.createDirectory();
    readEverything (folder, data, size);
    folder.deleteRecursively();
    return 0;
}
