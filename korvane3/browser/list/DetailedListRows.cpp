// How the detailed list draws its rows, and what in them can be clicked.
#include <korvane3/browser/ItemLamp.h>
#include <korvane3/browser/list/DetailedList.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

// Draws the rows of the list and finds what the mouse is over in them. paintListBoxItem asks
// getTexts for one string per shown column and fills each cell with a state picture, switches, a
// PDF mark or text. getSwitches alone lays out the switches, both for the drawing and, through
// findSwitch, for clicks, tooltips and links, so that what is drawn and what reacts stay in step.
// A row number passes through rows.getPlace before it reaches the source, as folded groups make
// row and place differ. While downloads are listed, drawing a lamp starts a timer that repaints
// the list.
static const char* const documentColumn = "Chordleaf";    // of songs

// getTextWidth measures with this font and paintListBoxItem draws with it; if the two differed,
// columns fitted to their text could cut it off.
static juce::Font getFont()    { return SkinSelector::getSkinInstance().getFont (13); }

// A column of switches may be called after them.
static juce::String switchesOf (const juce::String& column)    { return column.upToFirstOccurrenceOf (" Options", false, false); }

//---- Texts

juce::StringArray DetailViewComponent::getTexts (int row, const juce::StringArray& columns)
{
    juce::StringArray texts;

    if (! showsFolders)
    {
        // Without a source the texts stay empty, and paintListBoxItem then draws nothing for the
        // row.
        if (source != nullptr)
            source->getDataForRow (rows.getPlace (row), texts, columns);

        // The parent entry keeps its name alone. The other texts are emptied, not removed, so that
        // texts[i] still belongs to columns[i].
        for (int i = 0; isParentEntry (row) && i < texts.size(); ++i)
            if (columns[i] != "Description" && columns[i] != "Song Name")
                texts.set (i, {});

        return texts;
    }

    for (const auto& column : columns)
        texts.add (column == "Description" || column == "Song Name" ? source->getFolderItemName (row) : juce::String());

    return texts;
}

int DetailViewComponent::getTextWidth (const juce::String& column)
{
    if (column == documentColumn)
        return 60;

    // A hidden column isn't measured, which saves getting a text for each row. It then counts as
    // empty, so the song columns below still get 50.
    const bool isShown = header.getShownColumns().contains (column);
    const auto font = getFont();
    int widest = 0;

    for (int row = 0; row < numRows && isShown; ++row)
        widest = juce::jmax (widest, font.getStringWidth (getTexts (row, column)[0]));

    static const juce::StringArray ofSongs { "Artist(s)", "Keywords", "Composer(s)", "Lyricist(s)", "Publisher", "Copyright Info",
                                             "Tempo/Meter" };
    return widest == 0 && ofSongs.contains (column) ? 50 : widest;
}

//---- State

eLEDType DetailViewComponent::getLamp (const KvProductData& data)
{
    // The timer runs on demand: a lamp is drawn and starts it, timerCallback stops it and
    // repaints, and the next lamp drawn starts it again. Once the download stack is empty or no
    // lamp is drawn, it stays stopped.
    if (K3MovieDownloadStack::GetInstance()->getNumRows() > 0 && ! isTimerRunning())    // lamps blink, and change
        startTimer (Lamp::blinkMilliseconds);

    return ItemLamp::of (data, ItemLamp::inList);
}

// A folder; or playing, paused, or where the preview is.
void DetailViewComponent::paintState (juce::Graphics& g, int row, juce::Rectangle<int> area, bool isSelected)
{
    const auto* item = getDataForItem (row);
    const auto* data = item != nullptr ? item->productData.get() : nullptr;
    const auto* video = dynamic_cast<const KvVideoProductData*> (data);
    const bool isStill = video != nullptr
                      && (kindOf (video->productType) == ItemKind::layeredPicture || video->type == 4 || video->type == 5);
    // Both pointers can be null and so compare equal; the case for missing data below is tested
    // before this flag is used.
    const bool isInPlayer = item == playing && player != nullptr && ! isStill;
    const auto draw = [&] (const juce::Image& image) { g.drawImage (image, area.reduced (0, 1).toFloat(),
                                                                    juce::RectanglePlacement::onlyReduceInSize); };
    // The order of the cases matters: a head is a folder too, so it has to be caught before
    // isFolder is tested.
    g.setOpacity (data == nullptr || data->previewAvailable ? 1.0f : 0.4f);

    if (isHead (row))
        Lamp::paint (g, data->isOpenedSet ? eFolderWithTwirlDwn : eFolderWithTwirlNor, area);
    else if (isParentEntry (row))
        draw (isSelected ? "cbk_folder_over.png"_skin : "cbk_folder_normal.png"_skin);
    else if (data == nullptr || data->isFolder)
        draw (isSelected ? "mylist_folder_over.png"_skin : "mylist_folder_nor.png"_skin);
    else if (isInPlayer && (player->isMoviePlaying() || player->isMoviePaused()))
        draw (player->isMoviePlaying() ? "volIcon.png"_skin : "volIconPaused.png"_skin);
    else
        Lamp::paint (g, getLamp (*data), area);
}

void DetailViewComponent::timerCallback()
{
    stopTimer();    // until a row that still waits is drawn
    repaint();
}

//---- Switches: sounds, speeds

// In a column of icons each speed has its place, and the matte too.
std::vector<DetailViewComponent::ShownSwitch> DetailViewComponent::getSwitches (const KvProductData& data, const juce::String& column) const
{
    static const juce::StringArray places { "Very Slow", "Slow", "Real-Time", "Matte Channel" };
    const bool holdsIcons = column == "Icons";
    constexpr int speedWidth = 14;
    const int gap = column == "Noisewell" ? 15 : 2;
    const auto area = header.getPlaceOf (column);
    std::vector<ShownSwitch> shown;

    // The index starts again at 0 for each kind, and the kind is stored with it instead of the
    // column's title, because useSwitch is given this pair. A title such as "Speed Options" yields
    // the kind "Speed".
    for (const auto& kind : holdsIcons ? juce::StringArray { "Speed", "Matte" } : juce::StringArray (switchesOf (column)))
        for (int index = 0; const auto& offered : data.getSwitches (kind))
        {
            const int width = skinImage (offered.icon).getWidth();
            // Among icons a speed keeps its place whatever else is offered: Real-Time is 2 * 14 =
            // 28 from the column's left edge, with or without Slow. Elsewhere switches follow one
            // another: in Noisewell, icons 12 wide from x = 100 take 100 to 112 and 127 to 139.
            // Beside a folder's icon the first one is centred 34 in, or less in a narrow column: a
            // width of 40 gives 28.
            const int x = holdsIcons ? area.getX() + places.indexOf (offered.tip) * speedWidth
                        : ! shown.empty() ? shown.back().place.getEnd() + gap
                        : column.isEmpty() ? area.getX() + juce::jmin (34, area.getWidth() - 12) - width / 2    // beside a folder's icon
                        : area.getX();
            // The whole cell of this column reacts, not just its icon, so the painting has to
            // inset the icon itself.
            const auto place = column == documentColumn ? area.getHorizontalRange() : juce::Range<int> (x, x + width);
            shown.push_back ({ kind, index++, offered, place });
        }

    return shown;
}

std::optional<DetailViewComponent::ShownSwitch> DetailViewComponent::findSwitch (int row, juce::Point<int> place)
{
    const auto* item = getDataForItem (row);

    if (item == nullptr || item->productData == nullptr)
        return {};

    // Only x is compared, so a switch reacts over the full height of its row.
    for (const auto& column : header.getShownColumns())
        if (header.getPlaceOf (column).getHorizontalRange().contains (place.x))
            for (const auto& shown : getSwitches (*item->productData, column))
                if (shown.place.contains (place.x))
                    return shown;

    return {};
}

bool DetailViewComponent::useSwitchAt (int row, juce::Point<int> place)
{
    const auto found = findSwitch (row, place);

    // findSwitch finds nothing in a row without an item or product data, so both exist once found
    // is set. When useSwitch returns false, the row isn't repainted.
    if (! found || ! getDataForItem (row)->productData->useSwitch (found->column, found->index))
        return false;

    repaintRow (row);
    return true;
}

juce::String DetailViewComponent::getTooltipAt (int row, juce::Point<int> place)
{
    const auto found = findSwitch (row, place);
    return found ? found->look.tip : juce::String();
}

//---- A song's text and chords

// The name comes from a package, and for some kinds of file "open" means that a program runs what they hold.
juce::File DetailViewComponent::getDocumentAt (int row, juce::Point<int> place)
{
    const auto* item = getDataForItem (row);
    const auto name = source != nullptr ? source->getPdfFileName (rows.getPlace (row)) : juce::String();

    // juce::File expects an absolute path, hence the test before one is made of catalogFolder.
    if (item == nullptr || name.isEmpty() || ! header.getPlaceOf (documentColumn).getHorizontalRange().contains (place.x)
         || ! juce::File::isAbsolutePath (item->productData->catalogFolder))
        return {};

    const auto folder = juce::File (item->productData->catalogFolder).getParentDirectory();
    const auto file = folder.getChildFile (name);
    // getChildFile follows ".." and takes an absolute name as it is, so the parent is compared
    // afterwards: "../a.pdf" and "sub/a.pdf" both give no file.
    return file.getParentDirectory() == folder && file.hasFileExtension ("pdf") && file.existsAsFile() ? file : juce::File();
}

bool DetailViewComponent::isLinkAt (int row, juce::Point<int> place)
{
    const auto found = findSwitch (row, place);
    return (found && found->column == documentColumn) || getDocumentAt (row, place) != juce::File();
}

//---- Painting

void DetailViewComponent::paint (juce::Graphics& g)    { g.fillAll (SkinSelector::getSkinInstance().getBrowserBackgroundColour()); }

void DetailViewComponent::paintOverChildren (juce::Graphics& g)
{
    JuceSimpleListBox::paintOverChildren (g);
    auto& skin = SkinSelector::getSkinInstance();
    // The maximum visible size leaves out the scroll bars, so the lines don't cross them. Each
    // line takes the last pixel of its column: with the header at 0, a column from 0 to 100 has it
    // at 99.
    const auto area = getViewport()->getBounds().withSize (getViewport()->getMaximumVisibleWidth(),
                                                           getViewport()->getMaximumVisibleHeight());
    g.setColour (skin.getBrowserBarLinesColour());

    for (int i = 0; i < header.getNumColumns (true); ++i)
        if (const int x = header.getX() + header.getColumnPosition (i).getRight() - 1; area.getHorizontalRange().contains (x))
            g.fillRect (x, area.getY(), 1, area.getHeight());

    g.setColour (skin.getOutlineBorderColour());
    g.drawRect (getLocalBounds());
}

static juce::String getPlaceholder (const juce::String& column, bool isOfLibrary, bool isOfSounds)
{
    const juce::String indent ("          ");

    // In the library just these two columns mark a missing value; elsewhere the mark is the same
    // for each column.
    if (isOfLibrary)
        return column == "Disc ID" || column == "Source Resolution" ? "---" : "";

    return indent + (isOfSounds ? "..." : "----");
}

void DetailViewComponent::paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto texts = getTexts (row, header.getShownColumns());
    const auto* item = getDataForItem (row);

    if (texts.isEmpty())
        return;

    // A head isn't a member of itself: getHead gives -1 for it.
    const bool isMember = rows.getHead (rows.getPlace (row)) >= 0;

    if (isSelected || isMember || (isOfLibrary && kindOf (line) == ItemKind::song && ! isHead (row)))
    {
        g.setColour (isSelected ? skin.getBrowserBackgroundHighlightColour() : skin.getRemixer_ToolbarBg());
        // Starting at 1 leaves the top line of pixels unfilled, which separates neighbouring
        // filled rows.
        g.fillRect (0, 1, width, height - 1);
    }

    const auto* data = item != nullptr ? item->productData.get() : nullptr;
    const bool isThere = data == nullptr || data->previewAvailable;
    // litRows needs an entry for each row that can be drawn, as the index isn't checked here.
    const auto usual = isSelected || litRows[(size_t) row] ? skin.getBrowserSelectedTextColour() : skin.getBrowserNormalTextColour();
    const auto textColour = usual.withMultipliedAlpha (isThere ? 1.0f : 0.3f);
    g.setFont (getFont());

    const auto drawCentred = [&] (const juce::Image& image, juce::Rectangle<int> area)
    {
        g.setOpacity (isThere ? 1.0f : 0.4f);
        g.drawImageAt (image, area.getCentreX() - image.getWidth() / 2, area.getCentreY() - image.getHeight() / 2);
    };

    for (int i = 0; i < texts.size(); ++i)
    {
        const auto area = header.getColumnPosition (i).withY (0).withHeight (height);
        const auto column = header.getShownColumns()[i];

        const auto switches = data != nullptr ? getSwitches (*data, column) : std::vector<ShownSwitch>();

        // A folder with switches shows both, its picture confined to 4 to 17 from the column's
        // left. Without data there are no switches, so isFolder is read only when data exists.
        if (column.isEmpty() && (switches.empty() || data->isFolder))
            paintState (g, row, switches.empty() ? area : area.withWidth (13).translated (4, 0), isSelected);

        if (column.isEmpty() && switches.empty())
            continue;

        // The sound of these lines plays only beside a preview that is here.
        const bool lacksPreview = ! switches.empty() && column == "Noisewell" && ProductLine::of (data->productType).preview.soundNeedsMovie
                                   && getLamp (*data) != eActive && getLamp (*data) != eAmber;

        for (const auto& shown : switches)
        {
            const auto icon = skinImage (shown.look.icon);
            // Here the place is the whole cell: in one that starts at 200 the icon is at 210 and
            // "PDF" begins at 230.
            const int x = shown.place.getStart() + (column == documentColumn ? 10 : 0);
            g.setOpacity (shown.look.isDimmed || lacksPreview ? 0.4f : 1.0f);
            g.drawImageAt (icon, x, (height - icon.getHeight()) / 2);

            if (column == documentColumn)
            {
                // setOpacity above changes the alpha of the current colour, so the colour is set
                // anew before text is drawn.
                g.setColour (textColour);
                g.drawText ("PDF", area.withLeft (x + 20), juce::Justification::centredLeft);
            }
        }

        // The text only tells that there is a document; a picture is drawn in its stead.
        if (column == documentColumn && texts[i].isNotEmpty())
        {
            drawCentred ("PDFtext.png"_skin, area);
        }
        else if (switches.empty() && (texts[i].isNotEmpty() || ! isParentEntry (row)))
        {
            g.setColour (textColour);
            // A member is indented by 16 instead of 4, but only in the second shown column,
            // whichever that is.
            g.drawText (texts[i].isNotEmpty() ? texts[i] : getPlaceholder (column, isOfLibrary, ProductLine::of (line).isSound()),
                        area.withTrimmedLeft (isMember && i == 1 ? 16 : 4).withTrimmedRight (2), juce::Justification::centredLeft);
        }
    }
}
