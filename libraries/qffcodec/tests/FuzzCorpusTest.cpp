#include <qffcodec/fuzz/ReadEverything.h>
#include <testkit/TestKit.h>

// Sound and damaged containers that once led the fuzzer to new code: each must be read, or refused, without harm.
TEST (FuzzCorpus, IsReadWithoutHarm)
{
    const auto files = test::fixture ("containers").findChildFiles (juce::File::findFiles, false);
    ASSERT_FALSE (files.isEmpty());

    for (auto& file : files)
    {
        SCOPED_TRACE (file.getFileName());
        juce::MemoryBlock data;
        ASSERT_TRUE (file.loadFileAsData (data));
        readEverything (test::temporaryFolder(), data.getData(), data.getSize());
    }
}
