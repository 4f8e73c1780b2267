// Asks which volumes of the older catalog to take over, and whether they stay where they are or are copied.
#pragma once

#include <korvane3/catalog/manager/VolumeCheckList.h>
#include <korvane3/catalog/migrate/VolumeMigration.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/FolderField.h>

class KvInstallCatalogDialog : public DialogContent
{
public:
    explicit KvInstallCatalogDialog (std::vector<OldKorvaneProductData> found);

    std::vector<OldKorvaneProductData> getProductArray() const;    // the ticked ones
    bool getCopyButtonStatus() const      { return copy.getToggleState(); }
    juce::File getSelectedPath() const    { return target.getFolder(); }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void update();
    void finish();

    const std::vector<OldKorvaneProductData> volumes;
    VolumeCheckList list;
    juce::ToggleButton share { "Share Korvane 2 Catalog with Korvane 3" }, copy { "Copy Korvane 2 Catalog to a new Location" };
    FolderField target;
    KvImageButton& ok;
};
