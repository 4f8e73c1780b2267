#include <qdfcore/fuzz/ReadDocument.h>
#include <testkit/TestKit.h>

// Sound and damaged documents that once led the fuzzer to new code: each must be read, or refused, without harm.
TEST (FuzzCorpus, IsReadWithoutHarm)
{
    const auto files = test::fixture ("documents").findChildFiles (juce::File::findFiles, false);
    ASSERT_FALSE (files.isEmpty());
    const auto folder = test::temporaryFolder();

    for (auto& file : files)
    {
        SCOPED_TRACE (file.getFileName());
        juce::MemoryBlock data;
        ASSERT_TRUE (file.loadFileAsData (data));
        readDocument (folder, data.getData(), data.getSize());
    }
}
