#include <korvane3/remixer/wizard/WizardPanel.h>
#include <widgetry/skin/SkinSelector.h>

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

WizardPanel::WizardPanel (const juce::String& title, const juce::String& explanation) : Component (title)
{
    table.setLines (false);
    table.setIndent (11);
    setControlsLeft (104);
    explanationMark.setImages ({ "info_tooltip_nor.png"_skin, "info_tooltip_over.png"_skin });
    explanationMark.setTooltip (explanation);
    addAndMakeVisible (table);
    addChildComponent (explanationMark);
    explanationMark.setVisible (explanation.isNotEmpty());
}

void WizardPanel::foldBelowFirstRow()
{
    arrow.setImages ({ "arrow_normal.png"_skin, {}, "arrow_over.png"_skin }, { "arrow_down.png"_skin });
    arrow.onClick = [this] { getParentComponent()->resized(); };
    addAndMakeVisible (arrow);
    table.setFirstRowWide (21);
}

void WizardPanel::addToggle (juce::Button& button, int indent)
{
    toggles.push_back ({ button, indent });
    button.setButtonText (button.getName());
    addAndMakeVisible (button);
}

int WizardPanel::getNeededHeight() const
{
    const int rows = isFolded() ? SettingsTable::rowHeight : table.getNeededHeight();
    return top + rows + (int) toggles.size() * SettingsTable::rowHeight + (note.isEmpty() ? 0 : noteHeight) + bottom;
}

void WizardPanel::resized()
{
    const auto mark = "info_tooltip_nor.png"_skin.get().getBounds();
    explanationMark.setBounds (mark.withPosition (getWidth() - mark.getWidth() - margin, 0));
    table.setBounds (getLocalBounds().reduced (margin, 0).withTrimmedTop (top).withTrimmedBottom (margin));
    table.setFolded (isFolded());
    arrow.setBounds (17, top + 3, 14, 14);

    for (int y = top + table.getNeededHeight() + 2; auto& [button, indent] : toggles)
    {
        button.setBounds (20 + indent, y, getWidth() - 40 - indent, SettingsTable::controlHeight);
        y += SettingsTable::rowHeight;
    }
}

void WizardPanel::paintBody (juce::Graphics& g)
{
    g.setColour (theSkin().getPrefGenSelectAreaColour());
    g.fillRect (getBody());
}

void WizardPanel::paint (juce::Graphics& g)
{
    constexpr int frameTop = 7, titleX = 20, titleHeight = 14;
    const auto font = theSkin().getFont (14);
    const int titleWidth = font.getStringWidth (getName());

    paintBody (g);
    g.setColour (theSkin().getPrefTabComOuterLineColour());
    g.drawRect (0, frameTop, getWidth() - 1, getHeight() - frameTop - 1);
    g.setColour (theSkin().getPrefTabComInnerLineColour());
    g.drawRect (1, frameTop + 1, getWidth() - 1, getHeight() - frameTop - 1);

    // Title and mark interrupt the frame.
    g.setColour (theSkin().getBackgroundColour());
    g.fillRect (titleX - 2, 0, titleWidth + 4, titleHeight);

    if (explanationMark.isVisible())
        g.fillRect (explanationMark.getBounds().expanded (2, 0));

    g.setColour (theSkin().getBrowserNormalTextColour());
    g.setFont (font);
    g.drawText (getName(), titleX, 0, titleWidth + 1, titleHeight, juce::Justification::centredLeft);

    if (note.isNotEmpty())
    {
        g.setColour (theSkin().getBrowserNormalTextColour().withMultipliedAlpha (0.7f));
        g.setFont (theSkin().getFont (12));
        g.drawFittedText (note, getLocalBounds().removeFromBottom (noteHeight + bottom).withTrimmedBottom (bottom).reduced (titleX, 0),
                          juce::Justification::bottomLeft, 2, 1.0f);
    }
}

//---- The player

void WizardPlayer::paintBody (juce::Graphics& g)
{
    g.setColour (theSkin().getBrowserBackgroundColour());
    g.fillRect (getBody());
    g.setColour (theSkin().getStatusBarBackgroundColour());
    g.drawRect (getBody());
}
