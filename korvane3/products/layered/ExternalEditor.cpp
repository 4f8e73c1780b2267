// Opens the layered document of a picture in the program that the user edits such documents with.
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/layered/Quillora.h>
#include <kit/dialogs/ChooseFile.h>
#include <kit/dialogs/MessageDialog.h>
#include <platform/Documents.h>

using juce::File;

// Asks for the disc until it is there. No file: the user gave up.
static File findDocument (KvQuilloraProductData record)
{
    constexpr int cancelled = 0;
    record.document = KorvaneDB::getPsdLayerInfo (record.itemId, record.productName);

    for (;;)
    {
        const auto file = record.document ? record.getSourceFile (Utilities::getRootDriveForDisc (record.document->discId)) : File();

        if (file.existsAsFile())
            return file;

        if (Utilities::showErrorMessageDialog (TzDialogNotification, "Please Insert " + record.productName + " " + record.getDiscIDWithProductName(),
                                               Utilities::kButtonsOKCancel) == cancelled)
            return {};
    }
}

static File findEditor()
{
    auto& preferences = *KvUserPreferences::getInstance();
    const auto& known = preferences.general().externalEditorPath;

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

bool KvQuilloraFacade::openInEditor (const KvBatchItemDS& item)
{
    const auto* record = dynamic_cast<const KvQuilloraProductData*> (item.productData.get());

    if (record == nullptr || record->isFolder)
        return true;

    const auto document = findDocument (*record);
    const auto editor = document != File() ? findEditor() : File();

    if (editor != File() && ! desktop::openWith (editor, document))
        Utilities::showErrorMessageDialog (TzDialogNotification, editor.getFileNameWithoutExtension() + " can't open " + document.getFileName() + ".");

    return true;
}
