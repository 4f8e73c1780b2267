#include <fetchwarden/FoundUpdatesDialog.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;
using Row = DMDialogWindow::Row;

static String getProductType (int code)
{
    static constexpr const char* lines[] = { "Noisewell", "Layerhum", "Strumvault", "Swoopets", "Swoopets HD", "Quillora", "Slidewisps",
                                             "Cutbenchs",
                                             "Clipvault", "Kinetiles", "Kinetiles Pro", "Inkforms", "Snapreel", "Cutbenchs Pro",
                                             "Moodbench", "Psalmhum",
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
            const auto product = item.displayName.replace (" 3 - Software updates", {}, true);
            const auto version = item.version.replace (" Build ", "-", true);
            rows.push_back ({ Row::software, product + " " + version + " Software Updates" + inMegabytes (sizeOf (item)) });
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
    // Rows of the same kind are one choice.
    struct Choices
    {
        juce::Value* find (Row::Kind kind)
        {
            auto* choice = kind == Row::software ? &software : kind == Row::allProducts ? &products : nullptr;
            return choice != nullptr && ! choice->getValue().isVoid() ? choice : nullptr;
        }

        juce::Value software, products;    // void: nothing was found
    };

    struct UpdateRow : juce::Component
    {
        UpdateRow (const Row& r, juce::Value* choice) : label (r.label)
        {
            setInterceptsMouseClicks (false, true);    // the tree selects rows

            if (choice != nullptr)
            {
                box = std::make_unique<CheckButton> (r.kind == Row::software ? "Software Updates" : "Product Updates");
                box->getToggleStateValue().referTo (*choice);
                addAndMakeVisible (*box);
            }
        }

        void paint (juce::Graphics& g) override
        {
            g.setColour (SkinSelector::getSkinInstance().getBrowserNormalTextColour());
            g.setFont (SkinSelector::getSkinInstance().getFont (12.0f));
            const auto area = getLocalBounds().withTrimmedLeft (box != nullptr ? 21 : 9);
            g.drawText (label, area, juce::Justification::centredLeft);
        }

        void resized() override
        {
            if (box != nullptr)
                box->setBounds (0, 2, 15, 15);    // its caption is for screen readers
        }

        const String label;
        std::unique_ptr<CheckButton> box;
    };

    struct UpdateItem : juce::TreeViewItem
    {
        UpdateItem (const Row& r, Choices& c) : row (r), choices (c) {}
        bool mightContainSubItems() override    { return row.kind == Row::productLine; }

        std::unique_ptr<juce::Component> createItemComponent() override
        {
            return std::make_unique<UpdateRow> (row, choices.find (row.kind));
        }

        const Row row;
        Choices& choices;
    };

    class DMSubComponent : public juce::Component
    {
    public:
        DMSubComponent (const std::vector<Row>& rows, Choices& choices)
        {
            const auto& skin = SkinSelector::getSkinInstance();
            juce::TreeViewItem* parents[] { &root, &root, &root };

            for (auto& row : rows)
            {
                const int level = row.kind == Row::product ? 2 : row.kind == Row::productLine ? 1 : 0;
                auto* item = new UpdateItem (row, choices);
                parents[level]->addSubItem (item);
                std::fill (parents + level + 1, std::end (parents), item);
            }

            tree.setIndentSize (8);
            tree.setDefaultOpenness (true);
            tree.setRootItemVisible (false);
            root.setLinesDrawnForSubItems (false);
            tree.setRootItem (&root);
            tree.setColour (juce::TreeView::backgroundColourId, skin.getBrowserBackgroundColour());
            tree.setColour (juce::TreeView::selectedItemBackgroundColourId, skin.getPopUpMenuBackgroundHighlightColour());
            addAndMakeVisible (tree);
        }

        ~DMSubComponent() override    { tree.setRootItem (nullptr); }

        void resized() override    { tree.setBounds (getListArea().reduced (1)); }

        void paint (juce::Graphics& g) override
        {
            const auto& skin = SkinSelector::getSkinInstance();
            g.setColour (skin.getDialogboxTextColour());
            g.setFont (skin.getFont (12.0f));
            g.drawText (getName(), 1, 0, 200, 20, juce::Justification::centredLeft);
            g.setColour (skin.getStatusBarBackgroundColour());
            g.drawRect (getListArea());
        }

    private:
        juce::Rectangle<int> getListArea() const    { return getLocalBounds().withTrimmedTop (20); }

        struct : juce::TreeViewItem
        {
            bool mightContainSubItems() override    { return true; }
        } root;
        juce::TreeView tree;
    };
}

bool DMDialogWindow::CreateDMComponent (DMUpdatesDataManager& data)
{
    Choices choices;

    if (data.softwareUpdatesFound)
        choices.software = data.downloadSoftwareUpdates;

    if (data.productUpdatesFound)
        choices.products = data.downloadProductUpdates;

    TzDialog dialog ("Korvane 3 - Download Manager Version 1.0");
    auto list = std::make_unique<DMSubComponent> (describe (data.xmlCommands.items), choices);
    list->setName ("New updates found");
    dialog.body.setDescription (list->getName());
    dialog.body.setIcon ("icon_download.png"_skin);
    dialog.body.addCustomCompoent (std::move (list), { 109, 10, 266, 130 });
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
    const bool isAccepted = dialog.run (390, 215) == 1;
    data.downloadSoftwareUpdates = choices.software.getValue();
    data.downloadProductUpdates = choices.products.getValue();
    return isAccepted;
}
