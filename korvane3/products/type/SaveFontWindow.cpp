/*
 * Lets the user name a font or layout and see it before it is saved. The public constructor copies
 * the settings of the item and passes them to the private one, so whatever is done to the sample
 * leaves the user's text alone. For a font, a new choice of sample or background goes through
 * `showSample`, which lays the copy out again. A layout is shown as it is, without these choices.
 * `getDetails` gathers what was entered when the preset is to be written.
 */
#include <korvane3/products/type/SaveFontWindow.h>

enum { poster = 1, standard };
enum { black = 1, white, custom };

static SavePanel::Wording wordingFor (const juce::String& kind)
{
    return { kind, "Leave a comment on your " + kind + " (can be multiple words)", kind, kind, "Upload to Community Fonts", "TzFonts" };
}

NewSavePresetComp::NewSavePresetComp (const KvBatchItemDS& item, SaveDialogType type)
    : NewSavePresetComp (item.itemSettings->createCopy(),
                         static_cast<const LettrifyProductData&> (*item.productData).getPreviewsFolder(), type) {}

// The order matters here: the base class comes first and takes the composition while `copy` still
// owns the settings, then `settings` takes them over, and `sample` refers into them. `settings`
// must therefore stay declared before `sample`.
NewSavePresetComp::NewSavePresetComp (std::unique_ptr<KvItemSettings> copy, const juce::File& previews, SaveDialogType type)
    : SavePanel (type, wordingFor (type == SaveFont ? "Font" : "Layout"), static_cast<LettrifySettings&> (*copy).composition.get()),
      settings (std::move (copy)), sample (static_cast<LettrifySettings&> (*settings)), previewsFolder (previews)
{
    addAndMakeVisible (sample.editor);

    if (type == SaveFont)
    {
        previewMode.addItemList ({ "Show Poster", "Show Standard" }, poster);
        previewMode.setSelectedId (standard, juce::dontSendNotification);
        background.addItem (juce::Colours::black);
        background.addItem (juce::Colours::white);
        background.addCustomColour (juce::Colours::red);
        background.setSelectedIndex ((CurrentCanvasBgType) black);
        background.setWantsKeyboardFocus (false);
        // Set after the first choices were made, so these don't lay out the sample. That is left
        // to the one call at the end, when the controls are in place.
        previewMode.onChange = background.onClick = [this] { showSample(); };
        futurePlace.setText (sample.isSystemFont() ? "It will stand in \"My Fonts\", under \"Show All Tz Font Families\"."
                                                   : "It will stand in the folder \"My Tz Fonts\" of its family.",
                             juce::dontSendNotification);

        for (auto* child : std::initializer_list<Component*> { &previewCaption, &previewMode, &backgroundCaption, &background,
                                                               &futurePlace })
            addAndMakeVisible (child);

        backgroundCaption.setJustificationType (juce::Justification::centredRight);
    }

    showSample();
}

juce::Colour NewSavePresetComp::getBackground() const
{
    const int chosen = background.getCurrentType();
    // Whatever is neither custom nor white gives black, so there is a colour in any case.
    return chosen == custom ? background.getCustomColour() : chosen == white ? juce::Colours::white : juce::Colours::black;
}

void NewSavePresetComp::showSample()
{
    auto& editor = sample.editor;

    if (dialogType == SaveFont)
    {
        // Words, file names and sizes are those of `PresetPictures::poster` and `standard`. Change
        // them in both places, or the window shows another sample than the drawing makes.
        const bool isPoster = previewMode.getSelectedId() == poster;
        const auto layout = previewsFolder != juce::File() ? previewsFolder.getChildFile (isPoster ? "Poster.xml" : "Standard.xml")
                                                           : juce::File();
        LYLayerHolderModel::UpdateStandardDataToEditor (sample, layout, isPoster ? "Quick Fox" : "Aa", isPoster ? 500 : 480,
                                                        isPoster ? 326 : 360);
        editor.SetBackGroundColour (getBackground());
        editor.SetBackgroundStatus (colourBackground);
    }

    editor.setHighlightedRegion (0, 0);
    editor.setReadOnly (true);
    editor.setCaretVisible (false);
    editor.setInterceptsMouseClicks (false, false);
    editor.SetBBoxVisibility (false);
    editor.SetOnScreenClearColour (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
    editor.updatesWhenBlocked = true;
    editor.setBounds (previewArea);
    editor.SetPanValue (0, 0);
    // Needs the bounds and the canvas size set above. A canvas of 1000 by 500 in a view of 500 by
    // 380 gets min (1, 0.5, 0.76) = 0.5. The 1 keeps a small canvas from being enlarged.
    editor.SetZoomValue (std::min ({ 1.0f, (float) editor.getWidth() / (float) editor.getCanvasWidth(),
                                     (float) editor.getHeight() / (float) editor.getCanvasHeight() }));
}

// Not those of the copy: when a save has failed, some may be textures by now.
std::vector<EffectSaveInfo> NewSavePresetComp::findPictures() const    { return LYLayerHolderModel::get().findPictures(); }

PresetDetails NewSavePresetComp::getDetails() const
{
    return { getPresetName(), getDesigner(), getComment(), getKeywords(), ShouldSaveOnlyVisibleLayers(), ShouldSaveOnlyActiveEffects(),
             getBackground(), textureInfos };
}

void NewSavePresetComp::resized()
{
    SavePanel::resized();
    // The row is cut from both ends, and the caption of the background gets what remains between
    // them, right up to 4 pixels before its button.
    auto line = previewArea.withY (previewArea.getBottom() + 6).withHeight (17);
    previewCaption.setBounds (line.removeFromLeft (56));
    previewMode.setBounds (line.removeFromLeft (120));
    background.setBounds (line.removeFromRight (45).withHeight (15));
    backgroundCaption.setBounds (line.withTrimmedRight (4));
    futurePlace.setBounds (17, getHeight() - 66, 500, 17);
}
