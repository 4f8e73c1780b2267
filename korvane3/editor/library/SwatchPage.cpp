#include <korvane3/editor/library/SwatchPage.h>
#include <widgetry/skin/SkinSelector.h>

static std::unique_ptr<TextureFlipFlopEffect> copyOf (const TextureFlipFlopEffect& effect)
{
    return std::unique_ptr<TextureFlipFlopEffect> (static_cast<TextureFlipFlopEffect*> (effect.CreateCopy().release()));
}

SwatchPage::SwatchPage()
{
    addAndMakeVisible (matrix);
    matrix.onSelect = [this] { swatchChosen(); };
    matrix.onTextureChange = [this] { textureChosen(); };
}

void SwatchPage::RefreshComponent (TextureFlipFlopEffect& edited, int swatch)
{
    ResetBatchItemData();
    effect = &edited;
    backUp = copyOf (edited);
    copy = copyOf (edited);
    matrix.updateSwatchArr (copy.get(), swatch);
    refreshSwitch();
    visitBegins();
    swatchChosen();
}

void SwatchPage::ResetBatchItemData()
{
    if (! showsAtOnce())    // the swatches show what the letters don't yet
        Apply();

    keep();
    effect = nullptr;
    matrix.updateSwatchArr (nullptr, 0);
    const auto ended = std::move (copy);        // until nothing shows its fills any more
    swatchChosen();
    backUp.reset();
}

void SwatchPage::changed()
{
    isChanged = true;

    if (! showsAtOnce() || effect == nullptr)
        return;

    TextureSwatches::UpdateTexFlipFlopEffect (*effect, *copy, matrix.getSelectedIndex());
    isApplied = true;
    tellEffectChanged();
}

// While the switch is on, all but what was done before it are there already.
bool SwatchPage::Apply()
{
    if (effect != nullptr && isChanged)
    {
        TextureSwatches::UpdateTexFlipFlopEffect (*effect, *copy);
        isApplied = true;
        tellEffectChanged();
    }

    return true;
}

void SwatchPage::restoreEffect()
{
    if (! std::exchange (isApplied, false))
        return;

    TextureSwatches::UpdateTexFlipFlopEffect (*effect, *backUp);
    tellEffectChanged();
}

void SwatchPage::Cancel()
{
    restoreEffect();
    isChanged = false;
}

// The letters lose the change when it is switched off, and the swatches keep it.
void SwatchPage::switched()    { showsAtOnce() ? (void) Apply() : restoreEffect(); }

bool SwatchPage::keep()
{
    isChanged = false;
    return std::exchange (isApplied, false);
}

void SwatchPage::paint (juce::Graphics& g)
{
    EffectPage::paint (g);
    g.setColour (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
    g.fillRect (matrix.getBounds().expanded (0, 10));
}
