/*
 * Lets the user choose the size, the glyphs, the format and the place of an export. The size and
 * output controls store a change in the shared GlyphExport as it happens. GlyphSelectionComp
 * instead calls onChange and answers getGlyphs, so its owner has to store the glyphs and call
 * UpdateSettings before the name of the choice is read. Initial states are set without
 * notification, and the constructors then call apply, enableSets or enableOptions themselves to
 * bring the rest into line.
 */
#include <korvane3/products/type/export/GlyphWizardPanels.h>
#include <korvane3/remixer/panels/ImageQualityOption.h>
#include <korvane3/remixer/panels/PictureQualityRows.h>
#include <kit/KvEventHandler.h>
#include <mediagate/OutputSettings.h>
#include <motionstage/text/glyphs/QFontFace.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;
using juce::dontSendNotification;

static void addRadio (juce::Component& panel, juce::ToggleButton& button, int group)
{
    // JUCE applies a radio group among the children of one parent, so the buttons need both the
    // same id and the same panel.
    button.setRadioGroupId (group);
    panel.addAndMakeVisible (button);
}

//---- Size

ChooseSizeSettings::ChooseSizeSettings (GlyphExport& e) : WizardPanel ("Choose Size"), wanted (e), largest (e.isForLiveType ? 1000 : 2048)
{
    struct Preset { int size; const char* use; };
    const auto offered = e.isForLiveType ? std::vector<Preset> { { 500, "Good for SD Graphics" }, { 1000, "Good for HD Graphics" } }
                                         : std::vector<Preset> { { 500, "Good for SD Graphics" }, { 1200, "Good for HD Graphics" },
                                                                 { 2048, "Full Resolution" } };
    constexpr int group = 12;
    table.setVisible (false);

    for (const auto& [size, use] : offered)
        addRadio (*this, *presets.emplace_back (size, std::make_unique<juce::ToggleButton> (String (size) + " pixels - " + use)).second,
                  group);

    addRadio (*this, custom, group);
    addAndMakeVisible (values);
    addAndMakeVisible (unit);
    values.addItemList (e.isForLiveType ? juce::StringArray { "72", "96", "128", "256", "512", "1000" }
                                        : juce::StringArray { "72", "96", "128", "256", "512", "1024", "1200", "1500", "1800", "2048" }, 1);
    // The ids begin at 1, so this selects "72".
    values.setSelectedId (1, dontSendNotification);
    values.setEditableText (true);
    unit.setFont (SkinSelector::getSkinInstance().getFont (12));
    unit.setColour (juce::Label::textColourId, SkinSelector::getSkinInstance().getSettingsHeaderTextColour());

    // The first preset is on at the start, and the call of apply below stores its 500 in unitSize,
    // even if the user never touches this panel.
    presets.front().second->setToggleState (true, dontSendNotification);

    for (auto& [size, button] : presets)
        button->onClick = [this] { apply(); };

    custom.onClick = values.onChange = [this] { apply(); };
    apply();
}

// Runs after a click on any of the radio buttons and after a change in the combo box, and reads
// the whole state anew. If no button is on, unitSize keeps its value.
void ChooseSizeSettings::apply()
{
    constexpr int smallest = 10;
    values.setEnabled (custom.getToggleState());

    for (const auto& [size, button] : presets)
        if (button->getToggleState())
            wanted.unitSize = size;

    if (! custom.getToggleState())
        return;

    // What is typed is brought into range: "5" becomes 10, "3000" becomes 2048, or 1000 for
    // LiveType, and a text without a number counts as 0 and so becomes 10.
    wanted.unitSize = juce::jlimit (smallest, largest, values.getText().getIntValue());
    // Shows the value that was really taken. Without notification, as onChange would call apply
    // again.
    values.setText (String (wanted.unitSize), dontSendNotification);
}

void ChooseSizeSettings::resized()
{
    WizardPanel::resized();
    int y = 33;

    // Three presets stand at 33, 64 and 95, which puts the custom button at 136 and its value at
    // 167. With the two of LiveType both move up by 31.
    for (auto& [size, button] : presets)
    {
        button->setBounds (15, y, getWidth() - 30, 15);
        y += 31;
    }

    custom.setBounds (15, y + 10, 200, 15);
    values.setBounds (20, y + 41, 60, 15);
    unit.setBounds (85, y + 41, 80, 15);
}

void ChooseSizeSettings::paint (juce::Graphics& g)
{
    WizardPanel::paint (g);
    g.setColour (SkinSelector::getSkinInstance().getPrefTabComInnerLineColour());
    g.fillRect (juce::Rectangle (getWidth(), 1).withY (custom.getY() - 14).withTrimmedLeft (25).withTrimmedRight (30));
}

//---- Glyphs

static constexpr auto sUpperCaseLetters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ", sLowerCaseLetters = "abcdefghijklmnopqrstuvwxyz",
    sNumerals = "0123456789";

// Is built at the first call and then kept. getGlyphs takes these characters out of the rest of
// the font and adds them on their own, so that they can be left out for the standard set.
static const String& sLiveType()
{
    static const String special = []
    {
        String text;

        for (const int code : { 0x5B, 0x5C, 0x5D, 0x7B, 0x7C, 0x7D, 0x60, 0xA2, 0xA3, 0xA5, 0xA9, 0xAE, 0xC5, 0xC6, 0xD8, 0xE5, 0xE6, 0xF7,
                                0xF8, 0x7E, 0x5E, 0x80,
                                0x2018, 0x2019, 0x201C, 0x201D })
            text += (juce::juce_wchar) code;

        return text;
    }();
    return special;
}

GlyphSelectionComp::GlyphSelectionComp (GlyphExport& e)
    : WizardPanel ("Glyph Selection", "TzFonts Glyph Selection Options"), wanted (e),
    all (e.isForLiveType ? "All Supported Glyphs" : "All Glyphs")
{
    constexpr int group = 10, numberOfLetters = 3;
    table.setVisible (false);

    for (auto* button : { &standard, &all, &preset, &custom })
    {
        addRadio (*this, *button, group);
        button->onClick = [this, button]
        {
            // Must follow every change among the radio buttons, as the sets can be used only while
            // the preset is chosen.
            enableSets();

            // In a radio group the button that goes off reports a click too. Only the one that is
            // now on may call onChange, or the glyphs would be set twice.
            if (button->getToggleState())
                onChange();
        };
    }

    for (int i = 0; i < (int) std::size (sets); ++i)
    {
        addAndMakeVisible (sets[i]);
        // The first three sets are on and the special characters off, so the preset at first
        // stands for 26 + 26 + 10 = 62 characters.
        sets[i].setToggleState (i < numberOfLetters, dontSendNotification);
        sets[i].onClick = [this] { onChange(); };
    }

    // LiveType starts with its standard set, which is hidden in other exports; these start with
    // the preset.
    standard.setVisible (e.isForLiveType);
    (e.isForLiveType ? standard : preset).setToggleState (true, dontSendNotification);
    enableSets();
}

void GlyphSelectionComp::enableSets()
{
    for (auto& set : sets)
        set.setEnabled (preset.getToggleState());
}

// A custom selection gives back the text it is handed. Otherwise the result is joined in a fixed
// order: capitals, small letters, numerals, the others of the font, and the LiveType characters.
// With the preset and only the numerals ticked it is "0123456789".
String GlyphSelectionComp::getGlyphs (const String& customText) const
{
    if (custom.getToggleState())
        return customText;

    const bool isPreset = preset.getToggleState();
    // The ticks count only for the preset; the other choices take all four sets, whatever is
    // ticked.
    const auto wants = [&] (int set) { return ! isPreset || sets[set].getToggleState(); };
    // Without the letters, numerals and LiveType characters, which are added apart, no character
    // is listed twice. Those are added without asking the face whether it has them;
    // TzFontsWizardDialog::run removes what is lacking from the text that it sets.
    const auto others = wanted.text.getFace()->GetAllValidCharacters().removeCharacters (String (" \n\r") + sUpperCaseLetters
                                                                                         + sLowerCaseLetters + sNumerals + sLiveType());

    return (wants (0) ? sUpperCaseLetters : "") + String (wants (1) ? sLowerCaseLetters : "") + (wants (2) ? sNumerals : "")
         + (wants (3) ? others : String())
         + (wants (3) && ! standard.getToggleState() ? sLiveType() : String());
}

void GlyphSelectionComp::ChangeToCustomSelection()
{
    // Is meant for a change made in the picker, whose text is then the right one already. A
    // notification would end in onChange, by which that text is replaced.
    custom.setToggleState (true, dontSendNotification);
    enableSets();
}

void GlyphSelectionComp::UpdateSettings()
{
    // The standard set has no name here, so glyphType stays empty for it.
    wanted.glyphType.clear();

    for (const auto* button : { &all, &preset, &custom })
        if (button->getToggleState())
            wanted.glyphType = button->getButtonText();
}

void GlyphSelectionComp::resized()
{
    WizardPanel::resized();
    // LiveType needs the row at 25 for the standard set and begins the others at 60. Otherwise
    // they begin at 25, in place of the hidden button.
    const int width = getWidth() - 30, first = wanted.isForLiveType ? 60 : 25;
    standard.setBounds (15, 25, width, 20);
    all.setBounds (15, first, width, 20);
    preset.setBounds (15, first + 35, width, 20);

    for (int i = 0; i < (int) std::size (sets); ++i)
        sets[i].setBounds (35, first + 55 + 20 * i, width - 40, 20);

    custom.setBounds (15, first + 150, width, 20);
}

void GlyphSelectionComp::paint (juce::Graphics& g)
{
    WizardPanel::paint (g);

    if (wanted.isForLiveType)
        return;

    g.setFont (SkinSelector::getSkinInstance().getFont (12));
    g.drawFittedText ("Note : Repeated Glyphs will be exported only once", getLocalBounds().reduced (20, 14).removeFromBottom (32),
                      juce::Justification::bottomLeft, 2);
}

//---- Output

std::unique_ptr<juce::Button> makePlugInGuideLink()
{
    auto& skin = SkinSelector::getSkinInstance();
    auto link = std::make_unique<KvImageButton> ("guide");
    link->setButtonImages ({}, {});
    link->setFont (skin.getFont (13));
    link->setButtonTextColours ({}, skin.getBatchItemBorderSelectedColour(), {}, skin.getSettingsHeadingSelectedTextColour());
    link->setMouseCursor (juce::MouseCursor::PointingHandCursor);

    link->onClick = []
    {
        // The handler gets a pointer to this local string, which is valid only during the call.
        String plugIn ("1");
        KvEventHandler::getInstance()->handleEvent (Event::showPlugInGuide, &plugIn);
    };

    return link;
}

// What is to be done with the font afterwards
struct WizOutputSettings::HelpNote : WizardPanel
{
    HelpNote() : WizardPanel ("Help Note")
    {
        table.setVisible (false);
        addAndMakeVisible (*guide);
    }

    int getNeededHeight() const override    { return top + 4 * lineHeight + 2 * margin; }

    void resized() override
    {
        WizardPanel::resized();
        // The link stands in the gap of the third row: it spans 12 to 62, and the text of that row
        // begins at 60 with a space.
        guide->setBounds (left - 8, top + margin / 2 + 2 * lineHeight, 50, lineHeight);
    }

    void paint (juce::Graphics& g) override
    {
        WizardPanel::paint (g);
        auto& skin = SkinSelector::getSkinInstance();
        g.setColour (skin.getBrowserNormalTextColour());
        g.setFont (skin.getFont (13));

        for (const auto& [text, x, row] : std::initializer_list<std::tuple<const char*, int, int>> {
                 { "Once the conversion is complete ", 0, 0 }, { "follow the steps provided in this ", 0, 1 },
                 { " to integrate the output with ", 40, 2 }, { "the LiveType.", 0, 3 } })
            g.drawText (text, left + x, top + margin / 2 + lineHeight * row, getWidth() - left - x - margin, lineHeight,
                        juce::Justification::centredLeft);
    }

    static constexpr int left = 20, lineHeight = 15;
    const std::unique_ptr<juce::Button> guide = makePlugInGuideLink();
};

WizOutputSettings::Choice::Choice (const String& title, const String& explanation) : WizardPanel (title, explanation)
{
    options.setImages ({ "movie_settings_nor.png"_skin, "movie_settings_over.png"_skin });
    options.setClickingTogglesState (false);
    options.setTooltip (explanation);
    table.setCaptionWidth (1);    // they need no captions
    table.addRow ({}, { choice, { options, 16 } });
}

WizOutputSettings::WizOutputSettings (GlyphExport& e)
    : wanted (e), format ("Choose Format", "Output Options"), scaling ("Font Scaling Quality", "Image Quality"), place (e.item)
{
    auto& output = wanted.output;
    // The ids count on from kFormatPng, and onChange turns an id back into an outputFormat. The
    // names must therefore come in the order of the enum's values.
    format.choice.addItemList (LettrifyItemOutputSettings::getFormatNames(), kFormatPng);
    format.choice.setSelectedId (output.outputFormat, dontSendNotification);
    PictureQualityRows::addScalings (scaling.choice);
    scaling.choice.setSelectedId (output.fontScalingQuality, dontSendNotification);

    const auto enableOptions = [this] { format.options.setEnabled (wanted.output.outputFormat != kFormatLayeredDocument); };

    format.choice.onChange = [this, enableOptions]
    {
        juce::Logger::writeToLog ("Output format changed");
        wanted.output.chooseFormat ((outputFormat) format.choice.getSelectedId());
        // Reads outputFormat, so it must come after chooseFormat.
        enableOptions();
    };
    scaling.choice.onChange = [this] { wanted.output.fontScalingQuality = scaling.choice.getSelectedId(); };
    format.options.onClick = [this] { wanted.output.engineSettings->DoUserDialog(); };
    scaling.options.onClick = [this]
    {
        // Without a result the quality stays as it was.
        if (const auto chosen = ImageQualityOptionComp::runModally ((int) wanted.output.imageQuality))
            wanted.output.imageQuality = (ImageQuality) *chosen;
    };
    enableOptions();

    for (auto* panel : std::initializer_list<Component*> { &format, &scaling, &place })
        addAndMakeVisible (panel);

    if (wanted.isForLiveType)
    {
        format.setVisible (false);
        note = std::make_unique<HelpNote>();
        addAndMakeVisible (*note);
    }
}

WizOutputSettings::~WizOutputSettings() = default;

void WizOutputSettings::resized()
{
    int y = 0;

    // Hidden panels take up no room: for LiveType the scaling moves to the top, and the note,
    // which is null otherwise, ends the column.
    for (auto* panel : std::initializer_list<WizardPanel*> { &format, &scaling, &place, note.get() })
        if (panel != nullptr && panel->isVisible())
        {
            panel->setBounds (0, y, getWidth(), panel->getNeededHeight());
            y = panel->getBottom() + 10;
        }
}
