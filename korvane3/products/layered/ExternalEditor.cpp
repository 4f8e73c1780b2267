/*
 * Finds a picture, asking for its disc if need be, and hands it to an editing program. The picture
 * comes first and the editor second, so a user who gives up on the disc is not asked for a
 * program. openInEditor() feeds this with the layered document of a catalog item.
 */
#include <korvane3/products/layered/ExternalEditor.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/layered/Quillora.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;

static File findOnDisc (const std::function<File()>& findFile, const juce::String& disc)
{
    constexpr int cancelled = 0;

    for (;;)
    {
        // Searched anew in each round, as the disc may have been inserted while the dialog was
        // open.
        const auto file = findFile();

        // The dialog appears only if the file is missing. Both a find and Cancel end here, hence
        // the second test.
        if (file.existsAsFile() || Utilities::showErrorMessageDialog (TzDialogNotification, "Please Insert " + disc, Utilities::kButtonsOKCancel) == cancelled)
            return file.existsAsFile() ? file : File();
    }
}

static File findEditor()
{
    auto& preferences = *KvUserPreferences::getInstance();
    const auto& known = preferences.general().externalEditorPath;

    // A remembered editor that has since been removed leads to the chooser again.
    if (File::isAbsolutePath (known) && File (known).exists())
        return File (known);

    const auto chosen = Utilities::chooseFileToOpen ("Choose External Editor", "*", File ("/usr/share/applications"));

    if (chosen != File())
    {
        preferences.SetExternalEditorPath (chosen.getFullPathName());
        preferences.WritePreferencesToFile();
    }

    return chosen;
}

void openInExternalEditor (const std::function<File()>& findFile, const juce::String& disc, const File& chosen)
{
    const auto picture = findOnDisc (findFile, disc);

    if (picture == File())
        return;

    const auto editor = chosen != File() ? chosen : findEditor();

    if (editor != File() && ! desktop::openWith (editor, picture))
        Utilities::showErrorMessageDialog (TzDialogNotification, editor.getFileNameWithoutExtension() + " can't open " + picture.getFileName() + ".");
}

bool KvQuilloraFacade::openInEditor (const KvBatchItemDS& item)
{
    const auto* shown = dynamic_cast<const KvQuilloraProductData*> (item.productData.get());

    if (shown == nullptr || shown->isFolder)
        return true;

    // The item is const, so the document is looked up into a copy.
    auto record = *shown;
    record.document = KorvaneDB::getPsdLayerInfo (record.itemId, record.productName);
    // The drive is resolved inside the function, so each retry sees a newly inserted disc.
    openInExternalEditor ([&] { return record.document ? record.getSourceFile (Utilities::getRootDriveForDisc (record.document->discId)) : File(); },
                          record.productName + " " + record.getDiscIDWithProductName());
    return true;
}
