#include <fetchwarden/DMDialogWindow.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;
using Row = DMDialogWindow::Row;

static String getProductType (int code)
{
    static constexpr const char* lines[] = { "Noisewell", "Layerhum", "Strumvault", "Swoopets", "Swoopets HD", "Quillora", "Slidewisps", "Cutbenchs",
                                             "Clipvault", "Kinetiles", "Kinetiles Pro", "Inkforms", "Snapreel", "Cutbenchs Pro", "Moodbench", "Psalmhum",
                                             "TzFonts", "Layerbench", "Animbench", "ClipvaultHD", "Tunecrate" };
    constexpr int first = 10;
    return code >= first && code - first < (int) std::size (lines) ? lines[code - first] : "InvalidProductType";
}

// Cut off after the first decimal.
static String inMegabytes (juce::int64 bytes)
{
    constexpr juce::int64 megabyte = 1 << 20;
    return " (" + String (bytes / megabyte) + (bytes % megabyte != 0 ? "." + String (bytes % megabyte * 10 / megabyte) : String()) + "MB) ";
}

std::vector<Row> DMDialogWindow::describe (const std::vector<ItemData>& updates)
{
    const auto sizeOf = [] (const ItemData& item) { return juce::jlimit<juce::int64> (0, 1LL << 48, item.size); };
    std::vector<Row> rows, products;
    juce::int64 productTotalSize = 0;
    String line;

    for (auto& item : updates)
    {
        if (item.itemType == skinItem)
            continue;

        for (auto& part : item._subItems)
            productTotalSize += sizeOf (part);

        if (item.itemType == softwareItem)
        {
            rows.push_back ({ Row::software, item.displayName.replace (" 3 - Software updates", {}, true) + " " + item.version.replace (" Build ", "-", true)
                                               + " Software Updates" + inMegabytes (sizeOf (item)) });
            continue;
        }

        if (std::exchange (line, getProductType (item.type)) != getProductType (item.type))
            products.push_back ({ Row::productLine, line });

        products.push_back ({ Row::product, item.displayName });
        productTotalSize += sizeOf (item);
    }

    if (! products.empty())
        rows.push_back ({ Row::allProducts, "Product Updates" + inMegabytes (productTotalSize) });

    rows.insert (rows.end(), products.begin(), products.end());
    return rows;
}

namespace
{
    class DMSubComponent : public juce::Component
    {
    public:
        explicit DMSubComponent (DMUpdatesDataManager& data)
        {
            for (auto& row : DMDialogWindow::describe (data.xmlCommands.items))
                add (row, row.kind == Row::software && data.softwareUpdatesFound      ? &data.downloadSoftwareUpdates
                        : row.kind == Row::allProducts && data.productUpdatesFound    ? &data.downloadProductUpdates : nullptr);

            list.setSize (rowWidth, rowHeight * rows.size());
            viewport.setViewedComponent (&list, false);
            viewport.setScrollBarsShown (true, false);
            addAndMakeVisible (viewport);
        }

        void resized() override    { viewport.setBounds (getLocalBounds().reduced (1).withTrimmedLeft (4).withTrimmedTop (4)); }

        void paint (juce::Graphics& g) override
        {
            g.fillAll (SkinSelector::getSkinInstance().getBrowserBackgroundColour());
            g.setColour (SkinSelector::getSkinInstance().getStatusBarBackgroundColour());
            g.drawRect (getLocalBounds());
        }

        static constexpr int rowWidth = 320, rowHeight = 20;

    private:
        void add (const Row& row, bool* choice)
        {
            const int indent = row.kind == Row::product ? 32 : row.kind == Row::productLine ? 20 : 0;
            auto* added = rows.add (choice != nullptr ? makeBox (row, *choice) : makeLabel (row));
            added->setBounds (indent, rowHeight * (rows.size() - 1), rowWidth - indent, rowHeight);
            list.addAndMakeVisible (added);
        }

        // Several software updates are one choice.
        juce::Component* makeBox (const Row& row, bool& choice)
        {
            auto* box = new CheckButton (row.label);
            box->setName (row.kind == Row::software ? "Software Updates" : "Product Updates");
            box->setToggleState (choice, juce::dontSendNotification);
            box->onClick = [this, box, &choice]
            {
                choice = box->getToggleState();

                for (auto* other : rows)
                    if (auto* twin = dynamic_cast<juce::Button*> (other); twin != nullptr && twin->getName() == box->getName())
                        twin->setToggleState (choice, juce::dontSendNotification);
            };
            return box;
        }

        static juce::Component* makeLabel (const Row& row)
        {
            auto* label = new juce::Label ({}, row.label);
            label->setFont (SkinSelector::getSkinInstance().getFont (12.0f));
            label->setColour (juce::Label::textColourId, SkinSelector::getSkinInstance().getBrowserNormalTextColour());
            label->setMinimumHorizontalScale (1.0f);
            return label;
        }

        juce::Component list;
        juce::OwnedArray<juce::Component> rows;
        juce::Viewport viewport;
    };
}

bool DMDialogWindow::CreateDMComponent (DMUpdatesDataManager& data)
{
    TzDialog dialog ("Korvane 3 - Download Manager Version 1.0");
    dialog.setAlwaysOnTop (true);
    dialog.body.setIcon ("icon_download.png"_skin);
    dialog.body.setMessage ("New updates found");
    dialog.body.addCustomCompoent (std::make_unique<DMSubComponent> (data), { 109, 40, DMSubComponent::rowWidth + 20, 130 });
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
    return dialog.run (DMSubComponent::rowWidth + 150, 215) == 1;
}
