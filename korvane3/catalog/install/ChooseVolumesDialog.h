// Asks which of the volumes on the mounted discs to install, how its previews play, and where they go.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>
#include <kit/widgets/RememberingField.h>
#include <widgetry/dialogs/DialogContent.h>

class InstallPreviewsDialogContent : public DialogContent
{
public:
    static constexpr int width = 390, height = 227;    // of the window; it grows for songs with two types of previews

    InstallPreviewsDialogContent();

    void populateComboBox (const std::vector<ProductDetail>&);

    juce::String getCatalogPathToInstall() const    { return path.getText(); }
    int getProdToInstallIndex() const               { return product.getSelectedItemIndex(); }    // in that list
    PlayOption playOption = kPreviewsInstalled;

    // Whether previews can be installed in this folder; otherwise the user is told. Folders of the program's own are made when missing.
    static bool isPathProper (const juce::String& path, bool isWanted);

    void resized() override;

private:
    void productChosen();
    void previewsTypeChosen();
    void updateOptions();
    void choosePath();
    void install();

    std::vector<ProductDetail> products;
    juce::ComboBox product { "combobox" }, previewsType { "Previews Type" };
    juce::ToggleButton local { "Install Previews Locally" }, web { "Preview from the Web" };
    juce::Label sizeNeeded { "LocalStaticDownLbl" }, location { "ChooseLocationLbl", "Choose Location" };
    KvLabel path;
    KvImageButton browse { "Browse..." };
    bool localOptionsAllowed = false;
};
