// Size, format and place of one still, to export it at once or to add it to the batch list. A still that comes with the document that it
// was made from can be that instead. Changes go into the item while the dialog is open.
#pragma once

#include <korvane3/remixer/panels/CanvasSizeFields.h>
#include <korvane3/remixer/panels/FormatRow.h>
#include <korvane3/remixer/panels/OutputPlace.h>
#include <korvane3/remixer/panels/PictureQualityRows.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/buttons/KvJuceComboBox.h>
#include <widgetry/dialogs/DialogContent.h>

class QuickExportComp : public DialogContent
{
public:
    enum Result { cancelled, kept, exportsPicture, copiedOriginal };

    QuickExportComp (KvBatchItemDS&, bool addsToBatch);    // otherwise the item is in the batch list already

    bool isDefault() const;                     // what was chosen becomes the default for new items
    bool isDefaultWanted() const                { return asDefault.getToggleState(); }    // else they do so as the first ones

    // Copies the document that the user wants in place of a picture. False: he stays here.
    std::function<bool()> copyOriginal;

    static constexpr int width = 860, height = 550;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void addButtons (bool addsToBatch);
    void addOriginal (RenderType);
    void exportNow();
    void takeEdits();
    void takeUnits();
    void whatChosen();
    void scaleTyped();
    void canvasTyped();
    double findPart (int newWidth, int newHeight) const;
    void resizePicture (double part);
    void resizeTo (double part);
    void showSize();

    KvBatchItemDS& item;
    KvVideoItemSettings& settings;
    KvVideoOutputSettings& output;
    StillOutputValues* const outputValues;      // null: the line has none
    const bool isFirstChoice;                   // nobody has said yet what such items are to become
    const juce::Image picture;
    const int largestSide;

    // The sizes on their way are rounded. Each is made from this, or else the way back would lose what the user has cut off.
    const struct Arrangement
    {
        explicit Arrangement (const KvVideoItemSettings&);
        void giveTo (Composition&) const;

        const bool isByUser;
        const int width, height;
        std::vector<Transformation> layers;
    } arrangement;

    CheckButton original, flattened { "Export Flattened File" };
    RenderType kindOfOriginal = kRenderPicture; // there is none
    KvImageButton *exportButton = nullptr, *keepButton = nullptr, *cancelButton = nullptr;
    SettingsTable sizeTable, fileTable;
    KvJuceComboBox scale { "ScaleLbl" };
    CanvasComponent canvas { CanvasComponent::Proportions::always };
    FormatRow format { fileTable };
    PictureQualityRows quality { fileTable };
    OutputPlace place { fileTable, OutputPlace::Host::quickExport };
    CheckButton asDefault { "Save these as default settings" };
    juce::Rectangle<int> sizeSection, fileSection;
};
