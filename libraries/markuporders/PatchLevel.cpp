#include <markuporders/PatchLevel.h>
#include <markuporders/VersionOrder.h>
#include <markuporders/XmlCommands.h>

PatchLevel::PatchLevel (const juce::File& record)
{
    XmlCommands reader;

    if (! reader.LoadXmlFile (record))
        return;

    const auto& item = reader.items.front();
    const VersionOrder base (item.baseVersion);
    version = base.number;
    build = base.build;
    patch = item.version.getIntValue();
}
