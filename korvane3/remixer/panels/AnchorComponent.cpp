/*
 * Shows nine cells, one of which is chosen, with arrows in the cells next to it. A click and
 * SetJustification both end in select, but only a click that changes the choice calls onChange.
 * The cells keep no state of their own: they read the chosen cell and the two shrink flags from
 * their owner while painting, so a change needs no more than a repaint of the whole.
 */
#include <korvane3/remixer/panels/AnchorComponent.h>
#include <widgetry/skin/SkinImage.h>

using juce::Justification;

// Row by row, in the order of the cells: the index of a cell is also its index here.
static constexpr int anchors[9]
{
    Justification::topLeft,     Justification::centredTop,    Justification::topRight,
    Justification::centredLeft, Justification::centred,       Justification::centredRight,
    Justification::bottomLeft,  Justification::centredBottom, Justification::bottomRight
};

// By the place of a cell around the chosen one, which is the middle
static juce::Image pictureAt (int place)
{
    const SkinImage pictures[9] { "PS_Left_Up.png"_skin, "PS_Up.png"_skin,  "PS_Rt_Up.png"_skin,
                                  "PS_Left.png"_skin,    "PS_Sel.png"_skin, "PS_Rt.png"_skin,
                                  "PS_Lft_Dwn.png"_skin, "PS_dwn.png"_skin, "PS_Rt_Down.png"_skin };
    return pictures[place].get();
}

struct AnchorComponent::Cell : juce::Button
{
    Cell (AnchorComponent& o, int i) : Button ("Anchor " + juce::String (i)), owner (o), index (i) {}

    void paintButton (juce::Graphics& g, bool isOver, bool) override
    {
        // Columns and rows are compared separately, so cells 2 and 3, neighbours by number alone,
        // don't count as adjacent.
        const int across = index % 3 - owner.selectedCell % 3, down = index / 3 - owner.selectedCell / 3;

        if (isOver)
            g.drawImageAt ("PS_Over.png"_skin.get(), 0, 0);

        if (std::abs (across) > 1 || std::abs (down) > 1)
            return;

        // The offsets from -1 to 1 become a place from 0 to 8. With cell 4 chosen, cell 0 has
        // offsets -1 and -1 and place 0.
        const int place = (down + 1) * 3 + across + 1;
        const bool pointsInwards = down == 0 ? owner.horizontalShrink : across == 0 ? owner.verticalShrink : owner.horizontalShrink
                                || owner.verticalShrink;
        // 8 - place is the opposite place through the middle: 0 becomes 8, so the arrow turns
        // round, while the chosen cell stays 4.
        g.drawImageAt (pictureAt (pointsInwards ? 8 - place : place), 0, 0);
    }

    const AnchorComponent& owner;
    const int index;
};

AnchorComponent::AnchorComponent()
{
    for (int i = 0; i < 9; ++i)
    {
        auto& cell = *cells.emplace_back (std::make_unique<Cell> (*this, i));
        addAndMakeVisible (cell);

        cell.onClick = [this, i]
        {
            if (i == selectedCell)
                return;

            select (i);
            juce::NullCheckedInvocation::invoke (onChange);
        };
    }

    // Comes after the cells are made, because the change of size calls resized, which places them.
    setSize (side, side);
}

// Defined here because Cell is complete only in this file, and the vector has to delete its cells.
AnchorComponent::~AnchorComponent() = default;

int AnchorComponent::getAnchor() const    { return anchors[selectedCell]; }

void AnchorComponent::select (int cell)
{
    selectedCell = cell;
    repaint();
}

void AnchorComponent::SetJustification (Justification wanted)
{
    int flags = wanted.getFlags();

    // A lone left gains the vertical centre and so equals centredLeft, which is cell 3.
    if (flags == Justification::left || flags == Justification::right)
        flags |= Justification::verticallyCentred;
    else if (flags == Justification::bottom)
        flags |= Justification::horizontallyCentred;

    const auto found = std::find (std::begin (anchors), std::end (anchors), flags);
    select (found != std::end (anchors) ? (int) (found - anchors) : 0);
}

void AnchorComponent::ChangeDirection (bool widthShrinks, bool heightShrinks)
{
    horizontalShrink = widthShrinks;
    verticalShrink = heightShrinks;
    repaint();
}

void AnchorComponent::paint (juce::Graphics& g)    { g.drawImageAt ("PS_Base.png"_skin.get(), 0, 0); }

void AnchorComponent::resized()
{
    constexpr int cellSide = 20;

    // Three cells of 20 with gaps of 1 and a margin of 2 fill the side exactly: the last starts at
    // 44, ends at 64, and 2 remain.
    for (auto& cell : cells)
        cell->setBounds (2 + (cellSide + 1) * (cell->index % 3), 2 + (cellSide + 1) * (cell->index / 3), cellSide, cellSide);
}
