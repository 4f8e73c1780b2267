#include <kit/files/SettingsDocument.h>
#include <markupscan/ForeignXml.h>
#include <platform/DamagedFile.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/PlacesOfUser.h>

static std::unique_ptr<juce::XmlElement> read (const juce::File& file)
{
    if (! file.existsAsFile())
        return {};

    const auto last = desktop::lastSettings (file);

    if (auto document = xml::parseForeign (file))
    {
        if (! last.hasIdenticalContentTo (file))    // earlier versions kept none, and another computer may have written the settings
            desktop::keepLastSettings (file);

        return document;
    }

    auto document = xml::parseForeign (last);
    document != nullptr ? desktop::bringBackLastSettings (file) : desktop::setAside (file);
    return document;
}

std::unique_ptr<juce::XmlElement> readSettingsDocument (const juce::File& file)
{
    auto document = read (file);

    if (document != nullptr)
        desktop::PlacesOfUser::follow (*document);

    return document;
}
