/*
 * Lets the user give a texture or pattern effect another picture, from the library or from a file,
 * and shows the present one. Both file buttons and the path field end in useFile, which checks the
 * path and changes the effect. loadDataFromEngine then derives the radio buttons, the path and the
 * thumbnail from the effect, so the controls hold no choice of their own. The library opens in the
 * host if that shows libraries, otherwise in a browser of its own.
 */
#include <korvane3/editor/widgets/LYCustomPatternComp.h>
#include <korvane3/editor/LYMvcComponent.h>
#include <korvane3/editor/widgets/PatternPreviewComp.h>
#include <korvane3/presets/EffectLibrary.h>
#include <korvane3/presets/LibraryFills.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <widgetry/dialogs/ChooseFile.h>

using juce::File;
using juce::dontSendNotification;

// getFill takes the fill without asking whether there is one, so an effect without a fill must be
// turned away here.
static const KvAttributeComponent::Registration<LYCustomPatternComp> known
{
    [] (const Attribute& a) { return EffectWidget<Effect>::suits (a) && Fill::of (static_cast<Effect*> (a.owner)).has_value(); }
};

// The captions are built from noun, which therefore has to stay declared before them.
LYCustomPatternComp::LYCustomPatternComp (Attribute& a)
    : EffectWidget (a), noun (getFill().isPattern() ? "Pattern" : "Texture"), previewCaption (noun + " Preview"), libraryCaption (noun + " from " + noun + " library"),
      customCaption ("Choose Custom " + noun + "..."), viewButton ("View " + noun + "s...")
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

    // Called directly because the view button is shown or hidden there, even if the bounds stay
    // the same.
    previewToggle.onClick = [this] { resized(); tellHeightChanged(); };
    viewButton.onClick = [this] { PatternPreviewComp::runModally (getFill()); };
    browseLibraryButton.onClick = libraryRadio.onClick = [this] { browseLibrary(); };
    customFileLabel.onTextChange = [this] { useFile (customFileLabel.getText()); };

    browseFileToggle.onClick = [this]
    {
        // The editor may be gone by the time the dialog closes, so this is taken before it opens
        // and tested before anything else is touched.
        const SafePointer stillThere (this);

        if (const auto picture = Utilities::chooseFileToOpen ("Select File to open", "*.jpg;*.png"); stillThere != nullptr)
            useFile (picture.getFullPathName());
    };

    // With a path in the field the radio returns to that file; with none it asks for one.
    customRadio.onClick = [this] { customFileLabel.getText().isEmpty() ? browseFileToggle.triggerClick() : useFile (customFileLabel.getText()); };

    for (auto* child : std::initializer_list<Component*> { &previewToggle, &previewCaption, &viewButton, &libraryCaption, &libraryRadio, &browseLibraryButton,
                                                           &customCaption, &customRadio, &customFileLabel, &browseFileToggle })
        addAndMakeVisible (child);

    LYCustomPatternComp::loadDataFromEngine();
}

void LYCustomPatternComp::loadDataFromEngine()
{
    const auto fill = getFill();
    // A fill that is empty, comes from a package or is missing counts as one of the library.
    const bool isCustom = fill.getPlace().isNotEmpty() && ! fill.isFromPackage() && ! LibraryFills::isMissing (fill);
    libraryRadio.setToggleState (! isCustom, dontSendNotification);
    customRadio.setToggleState (isCustom, dontSendNotification);

    // Otherwise the last path stays in the field, where the custom radio can pick it up again.
    if (isCustom)
        customFileLabel.setText (fill.getFile().getFullPathName(), dontSendNotification);

    if (std::exchange (shownFile, fill.getFile()) != fill.getFile())
    {
        thumbnail = fill.getFile().existsAsFile() ? LibraryFills::thumbnailOf (fill) : juce::Image();
        repaint();
    }
}

void LYCustomPatternComp::useFile (const juce::String& path)
{
    // The test for an absolute path comes first, as a File must not be made from a relative one. A
    // refused path changes nothing in the effect, and the controls are loaded again.
    if (! File::isAbsolutePath (path) || ! File (path).existsAsFile())
        return loadDataFromEngine();

    change ([&]
    {
        const auto fill = getFill();
        // Folder and name are stored apart: /pictures/wall.png becomes /pictures and wall.png. The
        // fill is a handle, so setting it here reaches the effect.
        fill.set (File (path).getParentDirectory().getFullPathName(), File (path).getFileName());

        if (fill.texture != nullptr)
            fill.texture->SetSourceComposition (nullptr);
    });
}

void LYCustomPatternComp::browseLibrary()
{
    if (const auto* host = findParentComponentOfClass<LYMvcComponent>(); host != nullptr && host->targetsShowLibraries)
    {
        // Lives on the stack, so whoever receives it must be done with the pointer before tellHost
        // returns.
        EffectLibraryRequest request { nullptr, &effect };
        return tellHost (SettingsMessage::openTextureLibrary, &request);
    }

    // The library works on the effect itself, so the callback has nothing to set and just goes
    // through change, provided the editor still exists.
    if (beginChange())
        EffectLibrary::browse (effect, true, [widget = SafePointer (this)] { if (widget != nullptr) widget->change ([] {}); });
}

//---- Look

void LYCustomPatternComp::resized()
{
    const int half = getWidth() / 2, right = half + 4, captionWidth = half - startPosition - 2;
    // The two lower lines hang from the bottom, each 3 below a rule that paint draws. At a height
    // of 165 the rules are at 124 and 145, and the lines at 127 and 148.
    const int row = getComponentHeight() - 38;

    previewToggle.setBounds (startPosition + 2, 4, 10, 10);
    previewCaption.setBounds (startPosition + 15, 2, captionWidth - 15, 15);
    viewButton.setVisible (previewToggle.getToggleState());
    viewButton.setBounds (juce::Rectangle (half, 104, half, 17).withSizeKeepingCentre (std::min (half - 4, 110), 17));

    libraryCaption.setBounds (startPosition, row, captionWidth, 15);
    libraryRadio.setBounds (right, row, 15, 15);
    browseLibraryButton.setBounds (right + 20, row - 1, std::min (half - 31, 110), 17);
    customCaption.setBounds (startPosition, row + 21, captionWidth, 15);
    customRadio.setBounds (right, row + 21, 15, 15);
    // Narrows with the panel so that the browse button still fits: at a width of 300 the field
    // runs from 174 to 273, and the button from 278 to 293.
    customFileLabel.setBounds (right + 20, row + 21, std::min (half - 51, 140), 15);
    browseFileToggle.setBounds (customFileLabel.getRight() + 5, row + 21, 15, 15);
}

void LYCustomPatternComp::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const int half = getWidth() / 2;

    if (previewToggle.getToggleState())
    {
        const juce::Rectangle pane (half, 19, getWidth() - half, 105);
        g.setColour (skin.getBrowserBackgroundColour());
        g.fillRect (pane);
        g.setOpacity (1);
        // A box of 76 in the upper 86 of the pane leaves 5 around it and ends at 100, clear of the
        // view button at 104. The picture keeps its proportions.
        g.drawImage (thumbnail, pane.withHeight (86).withSizeKeepingCentre (76, 76).toFloat(), juce::RectanglePlacement::centred);
    }

    g.setColour (skin.getLinesDrawnColour());
    g.fillRect (half, 0, 1, getHeight());

    for (const int y : { 19, getComponentHeight() - 41, getComponentHeight() - 20 })
        g.fillRect (0, y, getWidth(), 1);
}
