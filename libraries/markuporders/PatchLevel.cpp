/*
 * Compares patches by the base version they belong to and their number, and keeps the last one in
 * a record file. What write stores as a single item, the constructor from a file reads back.
 */
#include <markuporders/PatchLevel.h>
#include <markuporders/VersionOrder.h>
#include <markuporders/XmlCommands.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Installation.h>

PatchLevel::Version PatchLevel::installedVersion()
{
    const VersionOrder now (desktop::Installation::version());
    return { now.number, now.build };
}

PatchLevel::PatchLevel (const juce::String& baseVersion, int number) : base (installedVersion()), patch (number)
{
    const VersionOrder named (baseVersion);

    // A baseVersion without a build that names the installed number keeps the installed build:
    // with 5, build 120 installed, 5 alone gives (5, 120), while 5 with build 80 gives (5, 80).
    if (named.number != 0 && (named.number != base.first || named.build != 0))
        base = { named.number, named.build };
}

PatchLevel::PatchLevel (const juce::File& record)
{
    XmlCommands reader;

    if (reader.LoadXmlFile (record))
        *this = PatchLevel (reader.items.front().baseVersion, reader.items.front().version.getIntValue());
}

// A newer version that left no record, as not all updates do, has none of its patches.
bool PatchLevel::isInstalled() const
{
    const PatchLevel last (desktop::Installation::patchRecord());
    return base <= last.base && patch <= last.patch;
}

void PatchLevel::write (const juce::File& record, const juce::String& baseVersion, int number)
{
    juce::XmlElement items ("items");
    auto* item = items.createNewChildElement ("item");
    item->setAttribute (Kversion, number);
    item->setAttribute (KbaseVersion, baseVersion);
    desktop::replaceFile (record, items.toString().toStdString());
}
