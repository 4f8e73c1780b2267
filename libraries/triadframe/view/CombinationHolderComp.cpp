/*
 * Shows one row: it builds the row's widgets, places them in their columns, paints the row and
 * turns mouse, keys and drags into messages. Clicks and drops go to the view as selection
 * operations, while widgets, right clicks and double clicks send a message with an id. Values flow
 * the other way through UpdateWidgetsFromData, which also lays out anew. The holder shares
 * ownership of the row, so the row stays valid while a click on it is dealt with. Without a view
 * it still shows the widgets, but their messages go nowhere.
 */
#include <triadframe/view/CombinationHolderComp.h>
#include <triadframe/view/ViewRenderer.h>
#include <widgetry/lists/DragImage.h>
#include <widgetry/skin/SkinSelector.h>

static SelectedItemType kindOf (const Combination& row)
{
    using enum SelectedItemType;
    return row.is ("Layer") ? layer
         : row.is ("CompLayer") ? compositeLayer
         : row.is ("Effect") ? effect
         : row.is ("Transformation") ? transformation : other;
}

CombinationHolderComp::CombinationHolderComp (Combination& shown, ViewRenderer* v) : row (shown.shared_from_this()), view (v)
{
    setWantsKeyboardFocus (view != nullptr);
    setInterceptsMouseClicks (view != nullptr, true);

    for (int column = 0; column < row->GetNumberOfColumns(); ++column)
        for (auto& properties : row->GetCombinationForColumn (column))
        {
            const auto id = properties->GetWidgetUniqueId();
            auto widget = RowWidget::create (*properties, *row,
                                             [this, id] (K4TimeLineUIMessage message) { send (id, std::move (message)); });

            if (widget.component == nullptr)
                continue;

            // Index 0 is the back, so a component as wide as its column doesn't cover widgets
            // added before it; -1 puts the others in front.
            addAndMakeVisible (*widget.component, properties->compWidth == -1 ? 0 : -1);
            widgets.push_back ({ *properties, column, std::move (widget) });

            if (properties->hasResizerBar)
                addResizerBar();
        }

    UpdateWidgetsFromData();
}

// Custom components belong to the row, which may go with this holder.
CombinationHolderComp::~CombinationHolderComp()    { removeAllChildren(); }

void CombinationHolderComp::addResizerBar()
{
    resizerBar = std::make_unique<K4ResizerBar>();
    resizerBar->onDragStart = [this] { heightAtDragStart = row->GetHeight(); };

    // The height at the time of building is the lower limit. Built at 120, a drag of 350 gives 470
    // and is held to 400, and one of -50 stays at 120. A row that is taller than 400 from the
    // start keeps its height.
    resizerBar->onDrag = [this, least = row->GetHeight()] (int distance)
    {
        row->SetHeight (juce::jlimit (least, std::max (least, 400), heightAtDragStart + distance));

        if (view != nullptr)
            view->UpdateObserver ({ ActionForUI::heightChanged });
    };

    addAndMakeVisible (*resizerBar);
}

void CombinationHolderComp::UpdateWidgetsFromData()
{
    for (auto& built : widgets)
        if (built.widget.own != nullptr)
        {
            built.widget.refresh();
            built.widget.own->setEnabled (built.properties.enabled);
        }

    // Called directly, because sizes in the properties may have changed while the holder's own
    // bounds haven't, and then no resize would come.
    resized();
    repaint();
}

juce::Component* CombinationHolderComp::GetComponentForUID (juce::int64 id) const
{
    const auto found = std::find_if (widgets.begin(), widgets.end(),
                                     [id] (auto& built) { return built.properties.GetWidgetUniqueId() == id; });
    return found != widgets.end() ? found->widget.component.getComponent() : nullptr;
}

void CombinationHolderComp::setHighlighted (bool shouldBe)
{
    isHighlighted = shouldBe && kindOf (*row) == SelectedItemType::other;
    repaint();
}

//---- Layout

void CombinationHolderComp::resized()
{
    row->layOutColumns (getWidth());
    auto area = getLocalBounds();

    for (int column = 0; column < row->GetNumberOfColumns(); ++column)
        layOutColumn (column, area.removeFromLeft (row->GetWidthForColumn (column)));

    if (resizerBar != nullptr)
        resizerBar->setBounds (0, getHeight() - 5, getWidth(), 3);
}

// Widgets follow each other from the left edge, or from the right one.
void CombinationHolderComp::layOutColumn (int column, juce::Rectangle<int> area)
{
    const auto pixels = [] (double size, int whole) { return juce::roundToInt (size < 0 ? -size * whole : size); };
    const auto leftGap = [&] (const WidgetProperties& p) { return p.border.getLeft() < 0 ? (int) (area.getWidth() * p.leftGapProportion)
                                                                                         : p.border.getLeft(); };
    const auto liesBehind = [] (const WidgetProperties& p) { return p.widgetKind == WidgetKind::custom && p.compWidth == -1; };

    auto free = area.withTrimmedLeft (row->GetIndent (column));
    // The first pass finds what the fixed widths and the borders leave. In a column of 200 with an
    // indent of 20, a button of 50 and a label of width 0, both with the default borders of 2,
    // leave 180 - 54 - 4 = 122, which the label gets.
    int leftOver = free.getWidth();

    for (auto& [p, itsColumn, widget] : widgets)
        if (itsColumn == column && ! liesBehind (p))
            leftOver -= leftGap (p) + pixels (p.compWidth, area.getWidth()) + p.border.getRight();

    for (auto& [p, itsColumn, widget] : widgets)
    {
        // The constructor keeps no widget without a component, so one that is null here was
        // deleted since, as a borrowed one can be.
        if (itsColumn != column || widget.component == nullptr)
            continue;

        auto place = area.withTrimmedLeft (row->GetIndent (column));

        if (! liesBehind (p))
        {
            constexpr int roomBesideName = 150;
            // A label that can be edited in place leaves 150 pixels of the row free: in a holder
            // of 400 it gets at most 250. The limit doesn't apply to a width of 0.
            const int most = p.widgetKind == WidgetKind::editableLabel && ! p.useSkinLabelColours
                                 ? std::max (0, getWidth() - roomBesideName) : getWidth();
            const int width = p.compWidth == 0 ? std::max (0, leftOver) : std::min (most, pixels (p.compWidth, area.getWidth()));

            if (p.justification.testFlags (juce::Justification::left))
            {
                free.removeFromLeft (leftGap (p));
                place = free.removeFromLeft (width);
                free.removeFromLeft (p.border.getRight());
            }
            else
            {
                // From the right edge, the first widget in the list ends up outermost, and its
                // left border is the gap on its right side.
                free.removeFromRight (leftGap (p));
                place = free.removeFromRight (width);
            }
        }

        const auto wanted = place.withHeight (pixels (p.compHeight, area.getHeight()));
        // The width already fits, so the justification only moves the widget up or down: a height
        // of 16 in 20 is centred at 2, before the top border is added.
        widget.component->setBounds (p.justification.appliedToRectangle (wanted, place).translated (0, p.border.getTop()));
    }
}

void CombinationHolderComp::paint (juce::Graphics& g)
{
    const bool selected = row->IsCombinationSelected() || isHighlighted;

    if (auto* routine = row->GetPaintRoutine())
        return routine->PaintCombination (g, getWidth(), getHeight(), selected);

    if (! row->ShouldDrawBorder())
        return;

    const auto& skin = SkinSelector::getSkinInstance();
    const auto area = getLocalBounds().withTrimmedLeft (std::min (5, row->GetIndent (0)));

    g.setColour (skin.getColour (selected ? SkinColour::PopUpMenuBackgroundHighlightColour : SkinColour::BackgroundColour));
    g.fillRect (area);
    g.setColour (skin.getLinesDrawnColour());
    // The upper edge lies outside the holder, so rows that follow each other have one line between
    // them, the lower edge of the upper one.
    g.drawRect (area.withTop (-1));

    for (int column = 0, x = 0; column < row->GetNumberOfColumns() - 1; ++column)
        g.fillRect (x += row->GetWidthForColumn (column), 0, 1, getHeight());
}

void CombinationHolderComp::paintOverChildren (juce::Graphics& g)
{
    if (isDropTarget)
    {
        g.setColour (juce::Colours::white);
        g.fillRect (6, row->is ("Effect") ? 0 : getHeight() - 1, getWidth() - 6, 1);
    }
}

//---- Widgets, mouse and keys

bool CombinationHolderComp::send (juce::int64 id, K4TimeLineUIMessage message)
{
    message.widgetId = id;
    return view != nullptr && view->DoActionForWidget (std::move (message));
}

bool CombinationHolderComp::keyPressed (const juce::KeyPress& key)
{
    return view != nullptr && view->keyPressedOn (*row, key, hasKeyboardFocus (false));
}

void CombinationHolderComp::select (juce::ModifierKeys keys, bool keepsSelection)
{
    // Shift wins if both keys are down. With keepsSelection the keys are ignored, so those held
    // when a drag starts don't toggle or extend the selection.
    const auto mode = keys.isShiftDown() ? CombinationInfo::range : keys.isCommandDown() ? CombinationInfo::toggle : CombinationInfo::alone;

    if (view != nullptr)
        view->PerformUIOperation ({ CombinationInfo::select, keepsSelection ? CombinationInfo::alone : mode, kindOf (*row), keepsSelection,
                                    row.get() });
}

void CombinationHolderComp::mouseUp (const juce::MouseEvent& e)
{
    setMouseCursor (juce::MouseCursor::NormalCursor);

    // The release that ends a drag neither selects nor opens a menu, and it resets the flag for
    // the next one.
    if (std::exchange (isDragging, false) || view == nullptr)
        return;

    if (! e.mods.isPopupMenu())
    {
        view->rowClicked (*row);
        select (e.mods, false);
    }
    else if (row->HasPopupMenuOnRightClick())
    {
        send (row->GetCombinationUniqueId(), { MessageType::rightClick });
    }
}

void CombinationHolderComp::mouseDoubleClick (const juce::MouseEvent& e)
{
    // Only a double click that isn't taken by an action folds or unfolds the row.
    if (view != nullptr && ! e.mods.isPopupMenu() && ! send (row->GetCombinationUniqueId(), { MessageType::doubleClick }))
        view->setOpen (*row, ! row->IsOpen());
}

//---- Drags

void CombinationHolderComp::mouseDrag (const juce::MouseEvent& e)
{
    // The flag is set last, when all the other conditions hold; further moves of the same drag
    // then stop here.
    if (view == nullptr || ! row->IsDragAndDropEnabled() || e.mods.isPopupMenu() || ! e.mouseWasDraggedSinceMouseDown()
         || std::exchange (isDragging, true))
        return;

    // The selection comes first, because the number of selected rows decides the drag image.
    select (e.mods, true);

    if (auto* container = juce::DragAndDropContainer::findParentDragContainerFor (this); container != nullptr
         && row->GetParentCombination() != nullptr)
    {
        const int number = row->GetParentCombination()->GetTotalNumberOfSelectedCombinations();
        container->startDragging (row->GetDragDescription(), this,
                                  number > 1 ? DragImage::ofNumber ("Tz_download_icon_verysml_star.png"_skin, number)
                                             : DragImage::ofStrip (*this, getLocalBounds()));
        setMouseCursor (juce::MouseCursor::DraggingHandCursor);
    }
}

bool CombinationHolderComp::isInterestedInDragSource (const SourceDetails& drag)
{
    const auto* source = dynamic_cast<CombinationHolderComp*> (drag.sourceComponent.get());
    return view != nullptr && source != nullptr && source->view == view;
}

void CombinationHolderComp::itemDragEnter (const SourceDetails& drag)
{
    const bool takesEffects = row->is ("Effect") || row->is ("EffectHeader") || row->is ("CompLayer") || row->is ("Layer");
    // Effects may land on several kinds of row, anything else only on its own kind. The flag just
    // steers the line that paintOverChildren draws.
    isDropTarget = drag.sourceComponent != this && (drag.description == "Effect" ? takesEffects : row->is (drag.description.toString()));
    repaint();
}

void CombinationHolderComp::itemDragExit (const SourceDetails&)
{
    isDropTarget = false;
    repaint();
}

void CombinationHolderComp::itemDropped (const SourceDetails& drag)
{
    // A drop needn't be followed by an exit, so the line is removed here.
    itemDragExit (drag);

    // The kind passed on is that of the dragged row, not of the target, and the selection action
    // is chosen by it.
    if (const auto* source = dynamic_cast<CombinationHolderComp*> (drag.sourceComponent.get()); source != nullptr && view != nullptr)
        view->PerformUIOperation ({ CombinationInfo::drop, CombinationInfo::alone, kindOf (*source->row), false, source->row.get(),
                                    row.get() });
}
