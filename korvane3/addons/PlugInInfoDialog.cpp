/*
 * Reads Info.xml from a package and shows the page it describes in a dialog with an OK button.
 */
#include <korvane3/addons/PlugInInfoDialog.h>
#include <korvane3/addons/PlugInXmlComponent.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <widgetry/dialogs/TzDialog.h>

void PlugInInfoDialog::show (const juce::File& package)
{
    constexpr int width = 390, height = 233;
    QFFileReader reader;
    reader.LoadFile (package.getFullPathName());
    const auto page = PlugInXmlParser::read (PackageFiles::readDocument (reader, "Info.xml")).value_or (PlugInUIData());

    // Made before the dialog, which only refers to it, so it is destroyed after the dialog. The
    // reader and the page come earlier still for the same reason.
    PlugInXmlComponent content (reader, page, PlugInXmlComponent::live);
    content.setSize (width, height);

    TzDialog dialog ("Korvane 3 - Info");
    dialog.body.setIcon ({});
    dialog.body.addAndMakeVisible (content, 0);    // behind the button, down to the lower edge
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::escapeKey), juce::KeyPress (juce::KeyPress::returnKey));
    dialog.run (width, height);
}
