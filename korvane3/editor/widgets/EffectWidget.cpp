/*
 * Gives the effect editors one way to change an effect, to open its pages and to lay out the
 * library line. An edit runs through change(), which may refuse it and otherwise marks the
 * attribute, reloads the controls and updates the canvas. openPage() sends a request to a host
 * with library tabs, or else opens a window that reports back through change(). showLibraryLine()
 * has to come before placeLibraryLine(), which uses the buttons it makes.
 */
#include <korvane3/editor/widgets/EffectWidget.h>
#include <korvane3/editor/LayerEditorPanel.h>
#include <korvane3/editor/library/SwatchSettingsPage.h>
#include <korvane3/editor/library/SwatchTexturesPage.h>
#include <korvane3/presets/SavedEffects.h>

void EffectEditor::setControlsEnabled (bool shouldBe)
{
    KvAttributeComponent::setControlsEnabled (shouldBe);
    // change() asks isEnabled(), so the component itself is disabled as well as its controls.
    setEnabled (shouldBe);
}

void EffectEditor::change (const std::function<void()>& edit)
{
    if (! isEnabled() || ! beginChange())
        return;

    // The edit runs before change() returns, so callers may capture locals by reference. Loading
    // comes after it and shows what the effect took; an editor's loadDataFromEngine() must not
    // send notifications, or it would lead back here.
    edit();
    attribute.changed = true;
    loadDataFromEngine();
    UpdateCanvas();
}

void EffectEditor::openPage (VIDEOSETTINGS_MSG page, int swatch)
{
    if (const auto* host = findParentComponentOfClass<LYMvcComponent>(); host != nullptr && host->targetsShowLibraries)
    {
        // The request is a local, so the host has to be done with its address when tellHost()
        // returns.
        EffectLibraryRequest request { nullptr, &owner, swatch };
        return tellHost (page, &request);
    }

    if (! beginChange())
        return;

    // The page edits the effect itself, so the edit here is empty and change() just marks, reloads
    // and redraws. The widget may be gone by then, hence the SafePointer.
    const auto changed = [widget = SafePointer (this)] { if (widget != nullptr) widget->change ([] {}); };

    if (page == SettingsMessage::customiseTexture)
        SwatchPage::runModally<LYTextureCustomizeComp> ("Customize Texture", owner, swatch, changed);
    else if (page == SettingsMessage::assignTextures)
        SwatchPage::runModally<LettrifyTexFFAssignTexComp> ("Assign Textures", owner, swatch, changed);
    else
        EffectLibrary::browse (owner, page == SettingsMessage::openTextureLibrary, changed);
}

//---- The line with the library

void EffectEditor::showLibraryLine (const juce::String& caption, const juce::String& saveTip)
{
    browseButton = std::make_unique<WordButton> (caption, true);
    browseButton->onClick = [this] { openPage (SettingsMessage::browseEffectLibrary); };

    saveButton = std::make_unique<KvImageToggleButton> ("Save");
    saveButton->setImages ({ "savePreset_Nor.png"_skin, "savePreset_over.png"_skin });
    saveButton->setClickingTogglesState (false);
    saveButton->setTooltip (saveTip);
    saveButton->onClick = [this] { EffectLibrary::SaveEffect (owner); };

    addAndMakeVisible (*browseButton);
    addAndMakeVisible (*saveButton);
}

void EffectEditor::placeLibraryLine (std::initializer_list<KvImageToggleButton*> others)
{
    const int textWidth = SkinSelector::getSkinInstance().getFont (12).getStringWidth (browseButton->getButtonText()) + 16;
    int right = getWidth();

    const auto place = [&] (KvImageToggleButton& button)
    {
        // Each button takes 20 pixels from the right. At a width of 300, save stands at 280 and
        // the next at 260, and the caption has to end 10 before that.
        right -= 20;
        button.setBounds (button.getNormalImage().getBounds().withPosition (right, 5));
    };

    place (*saveButton);

    for (auto* button : others)
        place (*button);

    browseButton->setBounds (startPosition, 5, std::min (textWidth, right - startPosition - 10), 17);
}
