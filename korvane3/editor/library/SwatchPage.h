// What both pages for the textures of a flip-flop have: its nine swatches on top, of which one is worked on. They are those of a copy,
// and go into the effect at once, or with "Apply".
#pragma once

#include <korvane3/editor/library/EffectPage.h>
#include <korvane3/editor/widgets/TextureSwatches.h>

class SwatchPage : public EffectPage
{
public:
    SwatchPage();

    // Begins a visit. No swatch (-1) means the first.
    void RefreshComponent (TextureFlipFlopEffect&, int swatch);
    void ResetBatchItemData() override;

    template <typename Page>
    static void runModally (const juce::String& title, Effect& effect, int swatch, std::function<void()> changed)
    {
        auto* page = new Page();
        runInWindow (page, title, std::move (changed),
                     [&] { page->RefreshComponent (static_cast<TextureFlipFlopEffect&> (effect), swatch); });
    }

    void paint (juce::Graphics&) override;

protected:
    virtual void visitBegins() {}
    virtual void swatchChosen() {}              // by the user; null copy: the visit has ended
    virtual void textureChosen()                { changed(); }
    void changed();                             // the fill of the selected swatch has

    bool Apply() override;
    void Cancel() override;
    bool keep() override;
    bool isWorkedOn() const override            { return isChanged; }
    void switched() override;

    LettrifySwatchMatrixComp matrix;
    std::unique_ptr<TextureFlipFlopEffect> copy;

private:
    void restoreEffect();

    TextureFlipFlopEffect* effect = nullptr;    // during a visit
    std::unique_ptr<TextureFlipFlopEffect> backUp;
    bool isChanged = false, isApplied = false;  // the copy; the effect
};
