#include <typeshelf/queue/DownloadTable.h>
#include <widgetry/skin/SkinLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/values/Readouts.h>

using juce::String;

static const String dragMark = "Download_Item_Drag\n";    // and the item's address

DownloadTable::DownloadTable (Description d) : KvMyTableListBox (d.name), description (std::move (d))
{
    constexpr int withoutName = juce::TableHeaderComponent::visible | juce::TableHeaderComponent::draggable;
    getHeader().addColumn ({}, markColumn, 32, 32, 32, withoutName);

    for (auto& column : description.columns)
        getHeader().addColumn (column.title, markColumn * (getHeader().getNumColumns (false) + 1), column.width, 30);

    getHeader().getProperties().set (SkinLookAndFeel::centredHeadings, true);
    setHeaderHeight (21);
    setRowHeight (24);
    setModel (this);
    refresh();
}

int DownloadTable::rowOf (const String& url) const
{
    const auto found = std::ranges::find (items, url, &Item::url);
    return found == items.end() ? -1 : int (found - items.begin());
}

void DownloadTable::refresh()
{
    const auto* selected = itemAt (getSelectedRow());
    const auto url = selected != nullptr ? selected->url : String();
    items = description.list();
    updateContent();

    if (const int row = rowOf (url); row < 0)
        deselectAllRows();
    else if (row != getSelectedRow())
        selectRow (row, true);

    repaint();
}

String DownloadTable::getText (int row, int columnId) const
{
    const auto* item = itemAt (row);
    return item != nullptr && columnId > markColumn ? columnOf (columnId).text (*item) : String();
}

String DownloadTable::getCellTooltip (int row, int)
{
    const auto* item = itemAt (row);
    return item != nullptr && description.tip != nullptr ? description.tip (*item) : String();
}

static juce::Font textFont()    { return SkinSelector::getSkinInstance().getFont (13.0f); }

int DownloadTable::getColumnAutoSizeWidth (int columnId)
{
    if (columnId == markColumn)
        return 0;

    const auto& column = columnOf (columnId);
    int width = textFont().getStringWidth (column.title);

    for (int row = 0; row < getNumRows(); ++row)
        width = juce::jmax (width, column.margin + column.barWidth + textFont().getStringWidth (getText (row, columnId)));

    return width + 12;
}

void DownloadTable::paintOverChildren (juce::Graphics& g)
{
    KvMyTableListBox::paintOverChildren (g);
    const auto free = getLocalBounds().withTrimmedTop (getHeaderHeight() + getNumRows() * getRowHeight()).reduced (20).toFloat();

    if (free.getHeight() <= (float) getRowHeight())
        return;

    auto& skin = SkinSelector::getSkinInstance();
    juce::GlyphArrangement hint;
    hint.addFittedText (skin.getFont (13), description.hint (items.empty()), free.getX(), free.getY(), free.getWidth(), free.getHeight(),
                        juce::Justification::centred, 3, 1.0f);
    g.setColour (findColour (backgroundColourId));
    g.fillRect (hint.getBoundingBox (0, -1, true).expanded (8, 4));    // no line of a column runs through it
    g.setColour (skin.getHelpTextColour());
    hint.draw (g);
}

void DownloadTable::paintRowBackground (juce::Graphics& g, int row, int, int, bool isSelected)
{
    if (const auto* item = itemAt (row); item != nullptr && item->purchaseType == Item::kePurchased)
        g.fillAll (juce::Colour (53, 53, 53));

    if (isSelected)
        g.fillAll (SkinSelector::getSkinInstance().getPopUpMenuBackgroundHighlightColour());
}

void DownloadTable::paintCell (juce::Graphics& g, int row, int columnId, int width, int height, bool)
{
    const auto* item = itemAt (row);
    auto& skin = SkinSelector::getSkinInstance();

    if (item == nullptr)
        return;

    if (columnId == markColumn)
        return g.drawImageWithin (description.mark (*item), 0, 0, width, height,
                                  juce::RectanglePlacement::centred | juce::RectanglePlacement::doNotResize);

    const auto& column = columnOf (columnId);
    const auto progress = column.progress != nullptr ? column.progress (*item) : std::nullopt;
    auto text = juce::Rectangle (width, height).withTrimmedLeft (column.margin);

    if (progress)
    {
        const bool hasTextBeside = column.barWidth > 0;
        auto bar = juce::Rectangle (width, height).reduced (5, 4);

        if (hasTextBeside)
        {
            g.fillAll (skin.getPopUpMenuBackgroundHighlightColour());
            bar = { 0, 0, column.barWidth, 22 };
            text.setLeft (column.barWidth + 2);
        }

        RUiProgressBar::paint (g, bar, *progress);
    }

    g.setColour (skin.getLabelTextColour());
    g.setFont (textFont());
    g.drawText (column.text (*item), text, progress && column.barWidth == 0 ? juce::Justification::centred
                                                                            : juce::Justification::centredLeft);
}

void DownloadTable::act (const std::function<void (Item)>& action, int row) const
{
    if (const auto* item = itemAt (row); item != nullptr && action != nullptr)
        action (*item);
}

void DownloadTable::cellClicked (int row, int columnId, const juce::MouseEvent& event)
{
    if (event.mods.isPopupMenu())
        act (description.onMenu, row);
    else if (columnId == markColumn)
        act (description.onMark, row);
}

void DownloadTable::cellDoubleClicked (int row, int, const juce::MouseEvent&)    { act (description.onOpen, row); }
void DownloadTable::deleteKeyPressed (int row)                                   { act (description.onDelete, row); }

juce::var DownloadTable::getDragSourceDescription (const juce::SparseSet<int>& rows)
{
    const auto* item = rows.isEmpty() ? nullptr : itemAt (rows[0]);
    return item != nullptr && description.onDropped != nullptr ? juce::var (dragMark + item->url) : juce::var();
}

bool DownloadTable::isInterestedInDragSource (const SourceDetails& source)
{
    return description.onDropped != nullptr && source.description.toString().startsWith (dragMark);
}

void DownloadTable::itemDropped (const SourceDetails& source)
{
    const auto* dragged = itemAt (rowOf (source.description.toString().substring (dragMark.length())));
    const auto* target = itemAt (getRowContainingPosition (source.localPosition.x, source.localPosition.y));

    if (dragged != nullptr && target != nullptr && dragged != target)
        description.onDropped (*target, *dragged);
}
