/*
 * Reads a settings file, or else the last good copy kept of it, and hands the document to
 * PlacesOfUser before the caller gets it.
 */
#include <kit/files/SettingsDocument.h>
#include <markupscan/ForeignXml.h>
#include <platform/DamagedFile.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/PlacesOfUser.h>

static std::unique_ptr<juce::XmlElement> read (const juce::File& file)
{
    // A missing file means no settings, even if a last copy exists.
    if (! file.existsAsFile())
        return {};

    const auto last = desktop::lastSettings (file);

    if (auto document = xml::parseOwn (file))
    {
        if (! last.hasIdenticalContentTo (file))    // earlier versions kept none, and another computer may have written the settings
            desktop::keepLastSettings (file);

        return document;
    }

    if (auto document = xml::parseOwn (last))
    {
        desktop::bringBackLastSettings (file);
        return document;
    }

    // Neither could be read. The copy is set aside only if it holds something that the file
    // doesn't.
    if (last.getSize() > 0 && ! last.hasIdenticalContentTo (file))    // what is written next takes the place of both
        desktop::setAside (last);

    desktop::setAside (file);
    return {};
}

std::unique_ptr<juce::XmlElement> readSettingsDocument (const juce::File& file, juce::String* homeBefore)
{
    auto document = read (file);

    // Has to come before follow(), which gets the same document and may change it.
    if (document != nullptr && homeBefore != nullptr)
        *homeBefore = desktop::PlacesOfUser::homeIn (*document);

    if (document != nullptr)
        desktop::PlacesOfUser::follow (*document);

    return document;
}
