// What the numbers of folders and addresses mean in the scripts that the updates manager runs.
#pragma once

#include <markuporders/XmlCommands.h>
#include <platform/desktop/Folders.h>

class DMXmlCommands : public XmlCommands
{
public:
    juce::File GetPathOnIndex (int) override;
    juce::File GetOtherPathOnIndex (int) override;
    bool isOfUser (const juce::File&) const override;
    bool mayLackFiles (const juce::File& folder) const override;
    bool write (const juce::File& target, const std::function<bool()>& operation) override;
    juce::String GetUrlOnIndex (int) override;

    // While updates are installed this is the folder that is to take the installation's place.
    std::function<juce::File()> getInstallation = desktop::Folders::installation;

    juce::StringArray catalogScripts;    // the digests of those that the updates bring

private:
    juce::File installation;             // that the script works in: updates of products leave it alone
};
