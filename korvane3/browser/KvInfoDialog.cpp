/*
 * Shows a modal window of label and value lines. The song info event takes the first selected row
 * of the list in view, and its product data becomes lines in the delegating constructor. The
 * general constructor drops lines that say nothing, hands the rest to the content and sizes the
 * window by what the content asks for. Measuring and painting share one rule for the height of a
 * line, so they have to change together.
 */
#include <korvane3/browser/KvInfoDialog.h>
#include <korvane3/frame/ShownItems.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/DialogTitles.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

namespace
{
    constexpr int lineHeight = 20, top = 12, longTextHeight = 3 * lineHeight;

    class InfoContent : public DialogContent
    {
    public:
        InfoContent (const juce::String& h, std::vector<KvProductData::InfoLine> l, bool icon) : DialogContent ("Info"), heading (h), lines (std::move (l)), hasIcon (icon)
        {
            addButton ("OK", 0, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
        }

        int getHeightNeeded() const
        {
            // With a heading, two short lines and one long one this gives 12 + buttonRow + 10 + 20
            // + 20 + 20 + 60, that is buttonRow + 142.
            int height = top + buttonRow + 10 + (heading.isNotEmpty() ? lineHeight : 0);

            for (const auto& line : lines)
                height += getHeightOf (line);

            return height;
        }

        void paint (juce::Graphics& g) override
        {
            DialogContent::paint (g);
            auto& skin = SkinSelector::getSkinInstance();
            auto area = getLocalBounds().withTrimmedLeft (hasIcon ? 100 : 19).withTrimmedRight (14).withTrimmedTop (top);

            if (hasIcon)
                g.drawImageAt ("icon_information.png"_skin, 19, 17);

            g.setColour (skin.getInfoDialogValueColour());
            g.setFont (skin.getFont (13, juce::Font::bold));
            // An empty heading takes no height here, as in getHeightNeeded, so the lines start
            // right at the top margin.
            g.drawText (heading, area.removeFromTop (heading.isNotEmpty() ? lineHeight : 0), juce::Justification::centredLeft);
            g.setFont (skin.getFont (13));

            for (const auto& line : lines)
            {
                auto row = area.removeFromTop (getHeightOf (line));
                g.setColour (skin.getInfoDialogLabelColour());
                // Taking the label's 130 pixels off the row leaves the rest for the value. The
                // fixed height keeps the label beside the first line of a long value.
                g.drawText (line.label + " :", row.removeFromLeft (130).withHeight (lineHeight), juce::Justification::centredLeft);
                g.setColour (skin.getInfoDialogValueColour());

                if (line.isLong)
                    g.drawFittedText (line.value, row.withTrimmedTop (2), juce::Justification::topLeft, 3, 1);
                else
                    g.drawText (line.value, row, juce::Justification::centredLeft);
            }
        }

    private:
        static int getHeightOf (const KvProductData::InfoLine& line)    { return line.isLong ? longTextHeight : lineHeight; }

        const juce::String heading;
        const std::vector<KvProductData::InfoLine> lines;
        const bool hasIcon;
    };
}

KvInfoDialog::KvInfoDialog (const KvProductData& data) : KvInfoDialog (InfoDialog, {}, data.getInfo(), false) {}

KvInfoDialog::KvInfoDialog (const juce::String& title, const juce::String& heading, std::vector<KvProductData::InfoLine> lines, bool withoutIcon)
    : FakeWindow (title, true)
{
    constexpr int width = 440, titleBar = 28;
    // An empty duration goes, and so does an empty long text other than the keywords; other short
    // lines stay even without a value. This has to come before the content gets the lines, as its
    // height is counted from them.
    std::erase_if (lines, [] (auto& line) { return line.value.isEmpty() && (line.label == "Duration" || (line.isLong && line.label != "Keywords")); });
    const auto& content = setContentComponent (std::make_unique<InfoContent> (heading, std::move (lines), ! withoutIcon));
    setBounds (Utilities::getXY (width, titleBar + content.getHeightNeeded()));
}

void KvInfoDialog::show (const KvBatchItemDS* item)
{
    if (item == nullptr || item->productData == nullptr)
        return;

    const MenuBarLock lock;
    // The temporary window lives until the modal loop returns, and the lock outlives it.
    KvInfoDialog (*item->productData).runModalLoop();
}

static void showSelectedItem()
{
    auto* shown = getItemsInView();

    // Without a list in view the set is empty and nothing happens. A source may have no item for
    // the row, which show() accepts.
    if (const auto rows = shown != nullptr ? shown->getSelectedItemsIndices() : juce::SparseSet<int>(); ! rows.isEmpty())
        KvInfoDialog::show (shown->getDataForItem (rows[0]));
}

static const EventActions actions { { Event::browserSongInfo, showSelectedItem } };
