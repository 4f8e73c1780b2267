// How the detailed list draws its rows, and what in them can be clicked.
#include <korvane3/browser/list/DetailViewComponent.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preview/K3MovieDownloadStack.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

// Shared by painting and findSwitch. Both must step from icon to icon alike, or clicks would miss
// what is drawn.
static constexpr int switchGap = 4;
static const char* const documentColumn = "Chordleaf";    // of songs

static juce::Font getFont()    { return SkinSelector::getSkinInstance().getFont (13); }

//---- Texts

juce::StringArray DetailViewComponent::getTexts (int row)
{
    juce::StringArray texts;
    // The texts go with these columns by index, here and for the callers, so a column without a
    // text needs an empty one in its place.
    const auto columns = header.getShownColumns();

    if (! showsFolders)
    {
        if (source != nullptr)
            source->getDataForRow (row, texts, columns);

        // The entry ".." shows its name only. The other texts are emptied and not removed, to keep
        // the indexes.
        for (int i = 0; isParentEntry (row) && i < texts.size(); ++i)
            if (columns[i] != "Description" && columns[i] != "Song Name")
                texts.set (i, {});

        return texts;
    }

    for (const auto& column : columns)
        texts.add (column == "Description" || column == "Song Name" ? source->getFolderItemName (row) : juce::String());

    return texts;
}

// Asked by the header when it fits a column. A hidden column has no index, so the loop doesn't run
// and the width is 0, which the header takes as having no texts. The texts of all rows are fetched
// for it, so the time grows with the length of the list.
int DetailViewComponent::getTextWidth (const juce::String& column)
{
    const int index = header.getShownColumns().indexOf (column);
    const auto font = getFont();
    int widest = 0;

    for (int row = 0; row < numRows && index >= 0; ++row)
        widest = juce::jmax (widest, font.getStringWidth (getTexts (row)[index]));

    return widest;
}

//---- State

// Playing, paused, or where the preview is.
juce::Image DetailViewComponent::getStateImage (const KvBatchItemDS& item)
{
    // Compared by address: another item with the same data isn't the one that plays.
    if (&item == playing && player != nullptr && player->isMoviePlaying())
        return "volIcon.png"_skin;

    if (&item == playing && player != nullptr && player->isMoviePaused())
        return "volIconPaused.png"_skin;

    // Checked first because juce::File expects an absolute path.
    const auto isThere = [] (const juce::String& path) { return juce::File::isAbsolutePath (path) && juce::File (path).exists(); };
    const auto& data = *item.productData;

    // The kept file goes by the name from the download stack, with the ending lhm for sounds and
    // mov for the rest. It is looked for before the installed preview, so its image wins when both
    // are there.
    if (K3MovieDownloadStack::getKeptFile (data).withFileExtension (isAudioLine (data.productType) ? "lhm" : "mov").existsAsFile())
        return "butlet_amber.png"_skin;

    if (data.option == kPreviewsInstalled && isThere (data.catalogFolder))
        return "butlet_active.png"_skin;

    const auto download = K3MovieDownloadStack::GetInstance()->getMovieStreamAndDownloadStatus (data);

    if (download == K3MovieDownloadStack::Status::none)
        return {};

    // Drawing keeps the blinking alive: a row with a download starts the timer, the timer repaints
    // once and stops, and the row starts it again if it is still drawn. When no such row is left
    // in view, the timer stays off.
    if (! isTimerRunning())
        startTimer (250);

    // A running download changes its image every 250 ms, so a full blink takes about half a
    // second. Any other state than none shows the plain image steadily.
    return download == K3MovieDownloadStack::Status::running && blinkOn ? "butlet_active.png"_skin : "butlet_nor.png"_skin;
}

void DetailViewComponent::timerCallback()
{
    stopTimer();    // until a row that still waits is drawn
    blinkOn = ! blinkOn;
    repaint();
}

//---- Switches: sounds, speeds

std::optional<DetailViewComponent::SwitchPlace> DetailViewComponent::findSwitch (int row, juce::Point<int> place)
{
    const auto* item = getDataForItem (row);

    if (item == nullptr || item->productData == nullptr)
        return {};

    for (const auto& column : header.getShownColumns())
    {
        const auto area = header.getPlaceOf (column);
        int x = area.getX(), index = 0;

        // The header gives the column's place in its own coordinates. Top and height are replaced,
        // because the point is relative to the row.
        if (! area.withHeight (getRowHeight()).withY (0).contains (place))
            continue;

        for (const auto& offered : item->productData->getSwitches (column))
        {
            const int width = skinImage (offered.icon).getWidth();

            // With an icon 16 wide at x = 100, the points 100 to 115 hit it. The gap from 116 to
            // 119 hits nothing, and the next icon begins at 120. The height isn't compared with
            // the icon, so the whole height of the row counts.
            if (place.x >= x && place.x < x + width)
                return SwitchPlace { column, index, offered.tip };

            x += width + switchGap;
            ++index;
        }
    }

    return {};
}

// Tells whether the click was used up, otherwise the caller goes on to other meanings of it. A
// found place implies that the item and its data exist, so they aren't checked again.
bool DetailViewComponent::useSwitchAt (int row, juce::Point<int> place)
{
    const auto found = findSwitch (row, place);

    if (! found || ! getDataForItem (row)->productData->useSwitch (found->column, found->index))
        return false;

    repaintRow (row);
    return true;
}

juce::String DetailViewComponent::getTooltipAt (int row, juce::Point<int> place)
{
    const auto found = findSwitch (row, place);
    return found ? found->tip : juce::String();
}

//---- A song's text and chords

juce::File DetailViewComponent::getDocumentAt (int row, juce::Point<int> place)
{
    const auto* item = getDataForItem (row);
    const auto name = source != nullptr ? source->getPdfFileName (row) : juce::String();

    // Only the horizontal place is compared, as the point already belongs to this row. The path
    // must be absolute before a juce::File is made from it.
    if (item == nullptr || name.isEmpty() || ! header.getPlaceOf (documentColumn).getHorizontalRange().contains (place.x)
         || ! juce::File::isAbsolutePath (item->productData->catalogFolder))
        return {};

    const auto folder = juce::File (item->productData->catalogFolder).getParentDirectory();
    const auto file = folder.getChildFile (name);
    // The document must lie directly beside the catalog folder. A name such as "x/y.pdf" leads to
    // another parent folder and gives no document.
    return file.getParentDirectory() == folder && file.existsAsFile() ? file : juce::File();
}

bool DetailViewComponent::isLinkAt (int row, juce::Point<int> place)    { return getDocumentAt (row, place) != juce::File(); }

//---- Painting

void DetailViewComponent::paint (juce::Graphics& g)    { g.fillAll (SkinSelector::getSkinInstance().getBrowserBackgroundColour()); }

void DetailViewComponent::paintOverChildren (juce::Graphics& g)
{
    // The rows are children of the list, so lines drawn here stay visible over a selected row's
    // background.
    JuceSimpleListBox::paintOverChildren (g);
    auto& skin = SkinSelector::getSkinInstance();
    const auto rows = getViewport()->getBounds().withWidth (getViewport()->getMaximumVisibleWidth());
    g.setColour (skin.getBrowserBarLinesColour());

    // The header moves with sideways scrolling, so its x is added to the column's edge. Lines that
    // fall outside the rows are left out. The number is of visible columns, as getColumnPosition
    // counts those.
    for (int i = 0; i < header.getNumColumns (true); ++i)
        if (const int x = header.getX() + header.getColumnPosition (i).getRight() - 1; rows.getHorizontalRange().contains (x))
            g.fillRect (x, rows.getY(), 1, rows.getHeight());

    g.setColour (skin.getOutlineBorderColour());
    g.drawRect (getLocalBounds());
}

void DetailViewComponent::paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto texts = getTexts (row);
    const auto* item = getDataForItem (row);

    if (texts.isEmpty())
        return;

    if (isSelected)
    {
        g.setColour (skin.getBrowserBackgroundHighlightColour());
        // The topmost pixel stays free, which keeps neighbouring selected rows apart.
        g.fillRect (0, 1, width, height - 1);
    }

    const auto* data = item != nullptr ? item->productData.get() : nullptr;
    // Must remain true without data: the state image below is drawn for everything else and
    // dereferences the item and its data.
    const bool isFolder = data == nullptr || data->isFolder || isParentEntry (row);
    const float opacity = data == nullptr || data->previewAvailable ? 1.0f : 0.4f;
    const auto textColour = (isSelected || litRows[(size_t) row] ? skin.getBrowserSelectedTextColour() : skin.getBrowserNormalTextColour()).withMultipliedAlpha (opacity);
    g.setFont (getFont());

    const auto drawCentred = [&] (const juce::Image& image, juce::Rectangle<int> area)
    {
        // Set for each image, since folder images and switches change the opacity in between.
        g.setOpacity (opacity);
        g.drawImageAt (image, area.getCentreX() - image.getWidth() / 2, area.getCentreY() - image.getHeight() / 2);
    };

    for (int i = 0; i < texts.size(); ++i)
    {
        // Index i counts the visible columns, as in getTexts. The rectangle is moved from the
        // header to the row.
        const auto area = header.getColumnPosition (i).withY (0).withHeight (height);
        const auto column = header.getShownColumns()[i];

        if (column.isEmpty())
        {
            if (isFolder)
            {
                const juce::Image folder = isSelected ? "mylist_folder_over.png"_skin : "mylist_folder_nor.png"_skin;
                g.setOpacity (1);
                g.drawImage (folder, area.withSizeKeepingCentre (13, 13).toFloat());
            }
            else
            {
                drawCentred (getStateImage (*item), area);
            }

            continue;
        }

        const auto switches = data != nullptr ? data->getSwitches (column) : std::vector<KvProductData::Switch>();
        int x = area.getX();

        // Order, widths and gap must be as in findSwitch, which finds the icons again from a
        // click.
        for (const auto& offered : switches)
        {
            const auto icon = skinImage (offered.icon);
            g.setOpacity (offered.isDimmed ? 0.4f : 1.0f);
            g.drawImageAt (icon, x, (height - icon.getHeight()) / 2);
            x += icon.getWidth() + switchGap;
        }

        if (column == documentColumn)
        {
            if (texts[i].isNotEmpty())
                drawCentred ("PDFtext.png"_skin, area);
        }
        else if (switches.empty())
        {
            g.setColour (textColour);
            // Drawn only in columns without switches. An item lacking a text gets dashes, while a
            // folder's cell stays blank.
            g.drawText (texts[i].isNotEmpty() || isFolder ? texts[i] : "----", area.withTrimmedLeft (4).withTrimmedRight (2), juce::Justification::centredLeft);
        }
    }
}
