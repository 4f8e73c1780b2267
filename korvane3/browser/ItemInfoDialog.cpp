/*
 * Opens a modal window that lists what is known about an item as labels and values. The menu event
 * leads through showSelectedItem() to KvInfoDialog::show(), which builds the dialog from the
 * item's own info lines. The constructor drops and shortens lines, picks the window size from what
 * remains, and only then hands them to InfoContent, where they no longer change. InfoContent
 * measures its texts at each painting and shares the height out from top to bottom.
 */
#include <korvane3/browser/ItemInfoDialog.h>
#include <korvane3/frame/ItemsInView.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/DialogTitles.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

namespace
{
    constexpr int lineHeight = 20, top = 12, labelWidth = 130, rightMargin = 14;

    class InfoContent : public DialogContent
    {
    public:
        InfoContent (const juce::String& h, std::vector<KvProductData::InfoLine> l, bool icon) : DialogContent ("Info"), heading (h),
            lines (std::move (l)), hasIcon (icon)
        {
            addButton ("OK", 0, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
        }

        void resized() override
        {
            // The base class places the button first; after that only its horizontal position is
            // changed.
            DialogContent::resized();

            for (auto* ok : getChildren())
                ok->setTopRightPosition (getWidth() - rightMargin, ok->getY());
        }

        void paint (juce::Graphics& g) override
        {
            DialogContent::paint (g);
            auto& skin = SkinSelector::getSkinInstance();
            // In a content 400 wide with an icon, 286 pixels remain for a row: 100 go at the left
            // and 14 at the right. The label takes 130 of them and the value 156.
            auto area = getLocalBounds().withTrimmedTop (top).withTrimmedBottom (buttonRow + 4)
                                        .withTrimmedLeft (hasIcon ? 100 : 19).withTrimmedRight (rightMargin);

            if (hasIcon)
                g.drawImageAt ("icon_information.png"_skin, 19, 17);

            g.setColour (skin.getInfoDialogValueColour());
            g.setFont (skin.getFont (13, juce::Font::bold));
            // Without a heading no height is taken, and the lines begin at the top.
            g.drawText (heading, area.removeFromTop (heading.isNotEmpty() ? lineHeight : 0), juce::Justification::centredLeft);
            g.setFont (skin.getFont (13));

            for (int i = 0; i < (int) lines.size(); ++i)
            {
                const auto& line = lines[(size_t) i];
                // Measured at the width that the value will really have, since the number of rows
                // decides the height.
                const auto text = layOut (line.value, g.getCurrentFont(), area.getWidth() - labelWidth);
                // Each row is cut from the area, so the height passed on is what this line and the
                // later ones still have to share.
                const int height = line.isLong ? getHeightOfLongText (i, text.getNumLines(), area.getHeight()) : lineHeight;
                auto row = area.removeFromTop (height);
                g.setColour (skin.getInfoDialogLabelColour());
                g.drawText (line.label + " :", row.removeFromLeft (labelWidth).withHeight (lineHeight), juce::Justification::centredLeft);
                g.setColour (skin.getInfoDialogValueColour());

                // A long text is drawn as measured if it fits. Otherwise it is fitted into as many
                // rows as the height holds, such as 4 for a height of 65.
                if (! line.isLong)
                    g.drawText (line.value, row, juce::Justification::centredLeft);
                else if (const auto room = row.withTrimmedTop (3); text.getHeight() <= (float) room.getHeight())
                    text.draw (g, room.toFloat());
                else
                    g.drawFittedText (line.value, room, juce::Justification::topLeft, height / textHeight, 1);    // smaller
            }
        }

    private:
        static constexpr int textHeight = 15;

        // Broken between words.
        static juce::TextLayout layOut (const juce::String& value, const juce::Font& font, int width)
        {
            juce::AttributedString text (value);
            text.setFont (font);
            text.setColour (SkinSelector::getSkinInstance().getInfoDialogValueColour());
            juce::TextLayout layout;
            layout.createLayout (text, (float) width);
            return layout;
        }

        // A long text wraps into what the others leave. The last one may have all of it, those before it take what they need.
        int getHeightOfLongText (int index, int numRows, int heightLeft) const
        {
            // One row is kept back for each later line. With 160 pixels left at the third of five
            // lines, this one may use up to 120.
            const int left = heightLeft - ((int) lines.size() - 1 - index) * lineHeight;

            if (std::none_of (lines.begin() + index + 1, lines.end(), [] (auto& line) { return line.isLong; }))
                return left;

            // Three rows need 50 pixels and get them; ten would need 155 and are held to the 120
            // of that example. The inner maximum keeps the upper limit from falling below the
            // lower one when space has run out.
            return juce::jlimit (lineHeight, std::max (lineHeight, left), numRows * textHeight + lineHeight - textHeight);
        }

        const juce::String heading;
        const std::vector<KvProductData::InfoLine> lines;
        const bool hasIcon;
    };
}

// Compared letter by letter with the labels in the data, both for the window size and for the
// spelling of the value.
static constexpr auto resolution = "Resolution";

// Pictures and clips whose resolution is told have more lines than others, or longer ones.
static juce::Rectangle<int> placeFor (const std::vector<KvProductData::InfoLine>& lines)
{
    constexpr size_t fewLines = 5;
    const bool hasResolution = std::any_of (lines.begin(), lines.end(), [] (auto& line) { return line.label == resolution; });
    const auto usual = Utilities::getXY (390, 233);
    // With a resolution, six lines give 410 by 313 and five give 410 by 250. Without one the size
    // stays 390 by 233.
    return hasResolution ? usual.withSize (410, lines.size() > fewLines ? 313 : 250) : usual;    // larger ones begin at the same corner
}

KvInfoDialog::KvInfoDialog (const KvProductData& data) : KvInfoDialog (InfoDialog, {}, data.getInfo(), false) {}

KvInfoDialog::KvInfoDialog (const juce::String& title, const juce::String& heading, std::vector<KvProductData::InfoLine> lines,
                            bool withoutIcon)
    : FakeWindow (title, true)
{
    // An empty duration or long text is left out, but empty keywords stay, as do other short
    // lines, which then show just their label.
    std::erase_if (lines, [] (auto& line) { return line.value.isEmpty()
                                             && (line.label == "Duration" || (line.isLong && line.label != "Keywords")); });

    constexpr int mostLetters = 20'000;    // they are laid out at each painting, and a stranger may have written them

    // A resolution such as "640 x 480" becomes "640 X 480" and isn't shortened.
    for (auto& line : lines)
        line.value = line.label == resolution ? line.value.replace (" x ", " X ") : line.value.substring (0, mostLetters);

    // The size must be chosen after lines were dropped, as it depends on their number, and before
    // they are moved into the content.
    setBounds (placeFor (lines));
    setContentComponent (std::make_unique<InfoContent> (heading, std::move (lines), ! withoutIcon));
}

void KvInfoDialog::show (const KvBatchItemDS* item)
{
    if (item == nullptr || item->productData == nullptr)
        return;

    // The lock lives until the modal loop has returned and the dialog is gone.
    const MenuBarLock lock;
    KvInfoDialog (*item->productData).runModalLoop();
}

static void showSelectedItem()
{
    auto* shown = getItemsInView();

    // With several items selected, only the first is shown. No view or no selection does nothing,
    // and show() deals with a row that has no data.
    if (const auto rows = shown != nullptr ? shown->getSelectedItemsIndices() : juce::SparseSet<int>(); ! rows.isEmpty())
        KvInfoDialog::show (shown->getDataForItem (rows[0]));
}

// This static object ties the event to the function, which nothing else here calls.
static const EventActions actions { { Event::browserSongInfo, showSelectedItem } };
