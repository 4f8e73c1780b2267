/*
 * Sets up reading: a list brings its version in the stream, a settings file counts as the newest.
 */
#include <korvane3/products/kit/SettingsArchive.h>
#include <korvane3/data/records/KvBatchItemDS.h>

SettingsReader::SettingsReader (juce::InputStream& stream, bool ofList, int layoutVersion)
    : RecordReader (stream, ofList ? RecordInput::versionOf (stream) : KvBatchItemDS::GetBatchListVersion()),
      isList (ofList), layout (layoutVersion)
{
}
