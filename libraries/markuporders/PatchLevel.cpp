#include <markuporders/PatchLevel.h>
#include <markuporders/VersionOrder.h>
#include <markuporders/XmlCommands.h>
#include <platform/desktop/Installation.h>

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

PatchLevel PatchLevel::installed()
{
    const VersionOrder now (desktop::Installation::version());
    PatchLevel unpatched { juce::File() };
    unpatched.version = now.number;
    unpatched.build = now.build;
    return std::max (unpatched, PatchLevel (desktop::Installation::patchRecord()));
}
