/*
 * Chooses the picture an effect fills with, from the library or from a file of one's own, and
 * shows a preview. The fill of the effect is the one source: loadDataFromEngine() sets the radio
 * buttons, the path and the thumbnail from it. A typed or browsed path goes through useFile(),
 * which sets the fill inside change() and so loads again; library and source editing go through
 * openPage(). Height, layout and painted lines are worked out separately from the same row sizes
 * and visible parts, so they have to be changed together.
 */
#include <korvane3/editor/widgets/FillChooser.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/editor/LayerEditorPanel.h>
#include <korvane3/editor/widgets/PatternPreviewComp.h>
#include <korvane3/presets/LibraryFills.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <platform/desktop/Answers.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <toolkit/TypedPath.h>

using juce::File;
using juce::dontSendNotification;

// suits() comes first because it makes sure that there is an owner before Fill::of() is asked
// about it.
static const KvAttributeComponent::Registration<LYCustomPatternComp> known
{
    [] (const Attribute& a) { return EffectWidget<Effect>::suits (a) && Fill::of (static_cast<Effect*> (a.owner)).has_value(); }
};

// The captions are built from noun, so noun has to be declared before them.
LYCustomPatternComp::LYCustomPatternComp (Attribute& a)
    : EffectWidget (a), noun (getFill().isPattern() ? "Pattern" : "Texture"), previewCaption (noun + " Preview"),
    libraryCaption (noun + " from " + noun + " library"),
      customCaption ("Choose Custom " + noun + "..."), viewButton ("View " + noun + "s...", true)
{
    previewToggle.setImages ({ "arrow_normal.png"_skin, {}, "arrow_over.png"_skin }, { "arrow_down.png"_skin });
    previewToggle.setToggleState (true, dontSendNotification);
    browseFileToggle.setImages ({ "Browse_button_normal.png"_skin, "Browse_button_over.png"_skin });
    browseFileToggle.setClickingTogglesState (false);
    customFileLabel.setEditable (true);
    libraryRadio.setName ("Font Library Button");
    customRadio.setName ("Custom File Button");

    for (auto* radio : { &libraryRadio, &customRadio })
    {
        radio->setRadioGroupId (100);
        radio->setClickingTogglesState (false);    // they say what the effect draws
    }

    // The layout depends on the toggle as well as on the size, so it is renewed here before the
    // new height is told.
    previewToggle.onClick = [this] { resized(); tellHeightChanged(); };
    effectsButton.onClick = [this] { openPage (SettingsMessage::addEffectToTexture); };
    viewButton.onClick = [this] { PatternPreviewComp::runModally (getFill()); };
    // The radio button opens the library and does not switch by itself; it changes when the fill
    // is loaded again.
    browseLibraryButton.onClick = libraryRadio.onClick = [this] { openPage (SettingsMessage::openTextureLibrary); };
    editSourceButton.onClick = [this] { openPage (SettingsMessage::editTextureSource); };
    editSourceButton.setTooltip ("Edit this texture by itself. OK in the batch panel leads back to the text.");
    customFileLabel.onTextChange = [this] { useFile (customFileLabel.getText()); };

    browseFileToggle.onClick = [this]
    {
        // The widget may be deleted while the file dialog is open, so it is touched afterwards
        // only if it still exists.
        const SafePointer stillThere (this);

        if (const auto picture = Utilities::chooseFileToOpen ("Select File to open", "*.jpg;*.png"); stillThere != nullptr)
            useFile (picture.getFullPathName());
    };

    // A path already in the label is used again at once; without one the file dialog is opened.
    customRadio.onClick = [this] { customFileLabel.getText().isEmpty() ? browseFileToggle.triggerClick()
                                                                       : useFile (customFileLabel.getText()); };

    // The same size as the square in which paint() draws the thumbnail, so it is not scaled.
    thumbnailRenderer.thumbnailWidth = thumbnailRenderer.thumbnailHeight = 76;
    thumbnailRenderer.backgroundColour = juce::Colours::black;
    thumbnailRenderer.onFinished = [this] (const juce::Image& picture) { thumbnail.show (picture); };

    for (auto* button : { &viewButton, &effectsButton, &browseLibraryButton })
        button->justification = juce::Justification::centred;

    addChildComponent (editSourceButton);
    addChildComponent (effectsButton);
    // Decided before the first layout, as a visible button adds a row to the height. The effects
    // button waits for resized(), since there is no host to ask during construction.
    editSourceButton.setVisible (! getFill().isPattern() && ShouldBeAbleToEditTextureSource());

    for (auto* child : std::initializer_list<Component*> { &previewToggle, &previewCaption, &viewButton, &libraryCaption, &libraryRadio,
                                                           &browseLibraryButton,
                                                           &customCaption, &customRadio, &customFileLabel, &browseFileToggle })
        addAndMakeVisible (child);

    LYCustomPatternComp::loadDataFromEngine();
}

void LYCustomPatternComp::loadDataFromEngine()
{
    const auto fill = getFill();
    // An effect without a file counts as the library's.
    const bool isCustom = ! fill.isFromPackage() && fill.getFile() != File();    // though it be missing: he sees which one
    libraryRadio.setToggleState (! isCustom, dontSendNotification);
    customRadio.setToggleState (isCustom, dontSendNotification);

    if (isCustom)
        customFile = fill.getFile().getFullPathName();    // offered again when the library's was tried

    // Without a notification, or onTextChange would pass the path to useFile() again.
    customFileLabel.setText (customFile, dontSendNotification);
    ChangePatternImage();
}

void LYCustomPatternComp::ChangePatternImage()
{
    const auto fill = getFill();
    const auto* blend = fill.texture != nullptr ? fill.texture->GetSourceComposition() : nullptr;

    // Loading happens after every change, but the picture is made anew only if the file, its time
    // or the composition is another. The time catches a file that was saved again under the same
    // name.
    if (const auto now = std::tuple (fill.getFile(), fill.getFile().getLastModificationTime(), blend); shown == now)
        return;
    else
        shown = now;

    thumbnailRenderer.LoadComposition (blend);

    if (blend == nullptr)
        return thumbnail.show (fill);

    // The old picture is cleared at once, and onFinished puts in the new one when the renderer is
    // done.
    thumbnail.show (juce::Image());
    thumbnailRenderer.start();
}

bool LYCustomPatternComp::ShouldBeAbleToEditTextureSource()
{
    // There may be no current item, or one without product data, so both are tested before the
    // product type is read.
    const auto* item = KvStateManager::getInstance()->currentBatchItem;
    return canEditSources && item != nullptr && item->productData != nullptr
        && ProductLine::of (item->productData->productType).settings.editsItem;
}

void LYCustomPatternComp::useFile (const juce::String& path)
{
    const auto file = typedFile (path);

    // A path that is no file leaves the effect alone; loading puts the former path back in the
    // label.
    if (! desktop::isFile (file))
        return loadDataFromEngine();

    PicturesOfDocument::noteChosen (file);
    change ([&]
    {
        const auto fill = getFill();
        // Folder and name are stored apart: "wood.png" in "pics" is set as "pics" and "wood.png".
        fill.set (file.getParentDirectory().getFullPathName(), file.getFileName());

        // ChangePatternImage() prefers a composition to the file, so one left here would still be
        // shown in the preview.
        if (fill.texture != nullptr)
            fill.texture->SetSourceComposition (nullptr);
    });
}

void LYCustomPatternComp::HideBrowseLibrary (bool hides)
{
    hideBrowseLibrary = hides;
    // With false the button stays as it is, so one that the constructor left hidden is not shown
    // by this.
    editSourceButton.setVisible (editSourceButton.isVisible() && ! hides);

    for (auto* part : std::initializer_list<Component*> { &libraryCaption, &libraryRadio, &browseLibraryButton, &customRadio })
        part->setVisible (! hides);
}

//---- Look

static constexpr int headerHeight = 19, previewHeight = 105, rowHeight = 21;

int LYCustomPatternComp::getComponentHeight() const
{
    // With the preview open, no edit button and the library shown, this is 19 + 105 + 2 * 21 - 1 =
    // 165; with the preview closed it is 60.
    const int rows = (editSourceButton.isVisible() ? 1 : 0) + (hideBrowseLibrary ? 1 : 2);
    return headerHeight + (previewToggle.getToggleState() ? previewHeight : 0) + rows * rowHeight - 1;
}

void LYCustomPatternComp::resized()
{
    const int half = getWidth() / 2, right = half + 4, captionWidth = half - startPosition - 2;
    // The 3 set the controls a little below the line above their row.
    int row = headerHeight + (previewToggle.getToggleState() ? previewHeight : 0) + 3;

    previewToggle.setBounds (startPosition + 2, 4, 10, 10);
    previewCaption.setBounds (startPosition + 15, 2, captionWidth - 15, 15);
    viewButton.setVisible (previewToggle.getToggleState());

    // Its page lies over the tabs of a text.
    const auto* host = findParentComponentOfClass<LYMvcComponent>();
    // The host is looked up at each layout, as the widget may have been given a parent since the
    // last one.
    effectsButton.setVisible (previewToggle.getToggleState() && host != nullptr && host->targetsShowLibraries
                              && dynamic_cast<ImageFillEffect*> (&effect) != nullptr);
    effectsButton.setBounds (startPosition, 104, half - startPosition - 2, 17);
    viewButton.setBounds (juce::Rectangle (half, 104, half, 17).withSizeKeepingCentre (std::min (half - 4, 110), 17));

    if (editSourceButton.isVisible())
        editSourceButton.setBounds (1, std::exchange (row, row + rowHeight) - 3, getWidth() - 2, ArrowButton::height);

    if (! hideBrowseLibrary)
    {
        libraryCaption.setBounds (startPosition, row, captionWidth, 15);
        libraryRadio.setBounds (right, row, 15, 15);
        browseLibraryButton.setBounds (right + 20, row - 1, std::min (half - 31, 110), 17);
        row += rowHeight;
    }

    // Without the library there is no radio button in front, so the label moves 20 to the left.
    // The 27 kept free are a gap of 5, the button of 15 and 7 at the edge.
    const int left = right + (hideBrowseLibrary ? 0 : 20);
    customCaption.setBounds (startPosition, row, captionWidth, 15);
    customRadio.setBounds (right, row, 15, 15);
    customFileLabel.setBounds (left, row, std::min (getWidth() - left - 27, 140), 15);
    browseFileToggle.setBounds (customFileLabel.getRight() + 5, row, 15, 15);
}

void LYCustomPatternComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const int half = getWidth() / 2;

    if (previewToggle.getToggleState())
    {
        const juce::Rectangle pane (half, headerHeight, getWidth() - half, previewHeight);
        g.setColour (skin.getBrowserBackgroundColour());
        g.fillRect (pane);
        // An image is drawn with the opacity of the last colour, so it is set to full first.
        g.setOpacity (1);
        // The thumbnail is centred in the upper 86 pixels, which leaves the lower part of the pane
        // to the buttons.
        g.drawImage (thumbnail.getImage(), pane.withHeight (86).withSizeKeepingCentre (76, 76).toFloat(),
                     juce::RectanglePlacement::centred);
    }

    g.setColour (skin.getLinesDrawnColour());
    g.fillRect (half, 0, 1, getHeight());
    g.fillRect (0, headerHeight, getWidth(), 1);

    // Goes up from the last row and leaves out lines within the preview. At a height of 165 with
    // the preview open, lines are drawn at 145 and 124, and 103 is skipped.
    for (int y = getComponentHeight() - rowHeight + 1; y > headerHeight; y -= rowHeight)
        if (y >= headerHeight + (previewToggle.getToggleState() ? previewHeight : 0))
            g.fillRect (0, y, getWidth(), 1);
}
