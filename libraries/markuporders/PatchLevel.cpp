#include <markuporders/PatchLevel.h>
#include <markuporders/VersionOrder.h>
#include <markuporders/XmlCommands.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Installation.h>

PatchLevel::PatchLevel (const juce::File& record)
{
    XmlCommands reader;

    if (! reader.LoadXmlFile (record))
        return;

    const auto& item = reader.items.front();
    const VersionOrder base (item.baseVersion), now (desktop::Installation::version());
    version = base.number;
    build = base.build == 0 && base.number == now.number ? now.build : base.build;    // without one, it is for each
    patch = item.version.getIntValue();
}

PatchLevel PatchLevel::installed()
{
    const VersionOrder now (desktop::Installation::version());
    PatchLevel unpatched { juce::File() };
    unpatched.version = now.number;
    unpatched.build = now.build;
    return std::max (unpatched, PatchLevel (desktop::Installation::patchRecord()));
}

PatchLevel::Effect PatchLevel::effectOf (const juce::File& record, int listed)
{
    const PatchLevel now = installed(), brought (record);
    const bool isForThis = brought.version == now.version && brought.build == now.build;

    if (isForThis && listed > 0 && now.patch >= listed)
        return there;

    if (isForThis && brought.patch == 0 && now.patch > 0)
        return listed > 0 ? newer : unknown;

    return brought < now ? older : newer;
}

void PatchLevel::giveNumber (const juce::File& record, int listed)
{
    XmlCommands reader;

    if (! reader.LoadXmlFile (record) || reader.items.front().version.getIntValue() >= listed)
        return;

    juce::XmlElement items ("items");
    auto* item = items.createNewChildElement ("item");
    item->setAttribute (Kversion, listed);
    item->setAttribute (KbaseVersion, reader.items.front().baseVersion);
    desktop::replaceFile (record, items.toString().toStdString());
}
