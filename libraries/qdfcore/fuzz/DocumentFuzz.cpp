// Throws damaged documents at their readers. With the package libclang-rt-14-dev installed:
//
//     ./prepare build -- qdfcore_fuzz
//     build/bin/qdfcore_fuzz -max_total_time=300 NEW_FOLDER libraries/qdfcore/tests/files/documents
//
// Inputs that found something belong into that second folder, whose files every test run reads.
#include <qdfcore/fuzz/ReadDocument.h>
#include <unistd.h>

extern "C" int LLVMFuzzerTestOneInput (const uint8_t* data, size_t size)
{
    // Made anew each time, as the fuzzer ends without destroying anything.
    const juce::File folder ("/dev/shm/qdfcore-fuzz-" + juce::String (getpid()));
    folder.createDirectory();
    readDocument (folder, data, size);
    folder.deleteRecursively();
    return 0;
}
