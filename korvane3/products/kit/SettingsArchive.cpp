#include <korvane3/products/kit/SettingsArchive.h>
#include <korvane3/data/state/KvDataModel.h>

SettingsReader::SettingsReader (juce::InputStream& stream, bool ofList, int layoutVersion)
    : RecordReader (stream, ofList ? KvDataModel::getInstance()->getCurrentBatchListVersion() : KvBatchItemDS::GetBatchListVersion()),
      isList (ofList), layout (layoutVersion)
{
}
