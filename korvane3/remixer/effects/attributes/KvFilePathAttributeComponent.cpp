/*
 * Shows the name of the chosen file beside a browse button. choose() opens a file dialog, writes
 * the full path through setValue and reloads the label; a dialog that returns no file leaves the
 * attribute untouched.
 */
#include <korvane3/remixer/effects/attributes/KvFilePathAttributeComponent.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/ChooseFile.h>

KvFilePathAttributeComponent::KvFilePathAttributeComponent (Attribute& a) : AttributeRow (a)
{
    browseButton.setImages ({ "Browse_button_normal.png"_skin, "Browse_button_over.png"_skin });
    browseButton.onClick = [this] { choose(); };
    addControl (browseButton);
    addAndMakeVisible (fileLabel);
    KvFilePathAttributeComponent::loadDataFromEngine();
}

// juce::File expects an absolute path, so other text becomes an empty File: the label stays blank
// while the tooltip still shows the text.
static juce::File fileAt (const juce::String& path)    { return juce::File::isAbsolutePath (path) ? juce::File (path) : juce::File(); }

void KvFilePathAttributeComponent::loadDataFromEngine()
{
    const auto& path = attribute.value.text;
    fileLabel.setText (fileAt (path).getFileName(), juce::dontSendNotification);
    browseButton.setTooltip (path.isEmpty() ? "Choose a File" : path);
}

void KvFilePathAttributeComponent::choose()
{
    // The editor may be deleted while the dialog is open, so no member is touched afterwards until
    // this pointer has been checked.
    const SafePointer<KvFilePathAttributeComponent> stillThere (this);
    const auto folder = attribute.value.text.isEmpty() ? desktop::Folders::resources().getChildFile ("Overlays")
                                                       : fileAt (attribute.value.text).getParentDirectory();
    const auto file = Utilities::chooseFileToOpen (attribute.name, "*", folder);

    if (stillThere != nullptr && file != juce::File())
    {
        PicturesOfDocument::noteChosen (file);
        setValue (file.getFullPathName());
        loadDataFromEngine();
    }
}

void KvFilePathAttributeComponent::placeControls (juce::Rectangle<int> column)
{
    browseButton.setBounds (column.removeFromLeft (controlHeight).withSizeKeepingCentre (controlHeight, controlHeight));
    fileLabel.setBounds (column);
}
