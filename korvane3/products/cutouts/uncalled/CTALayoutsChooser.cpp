/*
 * Shows the entries of a CTALayoutsModel as a grid of cells and reports what is clicked through
 * onPicked. The lister sets the selection of the model, and show then hands the new entries to the
 * grid; opening a folder takes the same way. An empty file in onPicked stands for a folder, the
 * way back or the font box, so the receiver has to tell these apart itself.
 */
#include <korvane3/products/cutouts/uncalled/CTALayoutsChooser.h>
#include <korvane3/presets/TextureImporter.h>
#include <widgetry/grid/RUiThumbnailCell.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

namespace
{
    struct Cell : RUiThumbnailCell
    {
        // The entry is copied, so the cell stays valid when the model changes its list.
        explicit Cell (const CTALayoutsModel::Entry& e) : entry (e) {}

        ThumbnailPlace findThumbnail() override
        {
            // Folders and the way back have no package to read, so their picture comes from
            // getPlaceholder.
            if (entry.isFolder || entry.isWayBack)
                return {};

            return { entry.file, -1, [] (const juce::File& package, auto&)
            {
                return std::vector { TextureImporter (package).GetThumbnailImageForTzX() };
            } };
        }

        juce::Image getPlaceholder() const override
        {
            // The first match wins: the two named entries are asked for before the general folder,
            // or they would get its icon.
            return entry.isWayBack ? juce::Image ("icon_back.png"_skin)
                 : entry.name == "My Layouts" ? skinImage ("My_Layouts.png", "Cutoutia")
                 : entry.name == "Downloaded Layouts" ? skinImage ("Downloaded_Layouts.png", "Cutoutia")
                 : entry.isFolder ? juce::Image ("folder_normal.png"_skin) : RUiThumbnailCell::getPlaceholder();
        }

        juce::String getCaption() const override    { return entry.name; }

        const CTALayoutsModel::Entry entry;
    };
}

CTALayoutsChooser::CTALayoutsChooser()
{
    lister.addItem ("Show All", CTALayoutsModel::folders);
    lister.addItem ("Show only Matching Layouts", CTALayoutsModel::matching);
    // Without a notification, as a change of the lister would run RefreshComponent and replace the
    // first listing. Ids in a ComboBox must not be 0, which binds the values of these selections.
    lister.setSelectedId (CTALayoutsModel::folders, juce::dontSendNotification);
    lister.onChange = [this] { RefreshComponent(); };
    preserveFont.onClick = [this] { juce::NullCheckedInvocation::invoke (onPicked, juce::File()); };

    grid.setView ({ .size = 100, .shownSize = 100, .gap = 3 }, eSD);
    grid.onChosen = [this] (int index, auto how) { chosen (index, how); };

    for (auto* child : std::initializer_list<Component*> { &grid, &lister, &preserveFont })
        addAndMakeVisible (child);

    // The first listing uses a selection that the lister does not offer; from the first
    // RefreshComponent on, the lister decides.
    model.ShowItemOnSelection (CTALayoutsModel::all);
    show();
}

// Does not fill the grid again; the cells change with the next RefreshComponent.
void CTALayoutsChooser::SetActiveTypeFace (const juce::String& name)    { model.SetActiveTypeFace (name); }

void CTALayoutsChooser::RefreshComponent()
{
    model.ShowItemOnSelection ((CTALayoutsModel::Selection) lister.getSelectedId());
    show();
}

void CTALayoutsChooser::show()
{
    // The function owns a copy of the entries, so a cell that is made later still fits the count
    // given here.
    grid.setItems ((int) model.getEntries().size(),
                   [entries = model.getEntries()] (int index) { return std::make_unique<Cell> (entries[(size_t) index]); });
}

void CTALayoutsChooser::chosen (int index, RUiBrowserListBox::Choice how)
{
    using enum RUiBrowserListBox::Choice;
    // A copy, since model.open may change the list that it comes from.
    const auto entry = model.getEntries().at ((size_t) index);
    juce::NullCheckedInvocation::invoke (onPicked, entry.isFolder || entry.isWayBack ? juce::File() : entry.file);

    // The pick is reported first, for a single click too. Only a double click or Return tries to
    // open the entry, and the grid is filled again only if the model did so.
    if ((how == byDoubleClick || how == byReturnKey) && model.open ((size_t) index))
        show();
}

void CTALayoutsChooser::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getEffectsSubHeadingBgColour());
    g.fillRect (getLocalBounds().withBottom (grid.getY()));
}

void CTALayoutsChooser::resized()
{
    auto area = getLocalBounds();
    auto head = area.removeFromTop (28).reduced (5, 6);
    // The font box gets half of the head but no more than 140: a width of 400 leaves 390, so 140
    // for the box and 245 for the lister; a width of 200 gives 95 and 90.
    preserveFont.setBounds (head.removeFromLeft (std::min (head.getWidth() / 2, 140)));
    lister.setBounds (head.withTrimmedLeft (5));
    grid.setBounds (area);
}
