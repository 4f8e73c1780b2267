/*
 * Builds the browsers' starting state from what each product line declares, and numbers columns by
 * their place in the table that serves both jobs. The product list starts as the fixed one and
 * grows by other lines that have thumbnails. Column entries are appended, so productHeaders must
 * be empty before.
 */
#include <korvane3/preferences/DefaultBrowserViews.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProductNumbers.h>

// The preference file has them in this order. Others follow by their numbers.
static const std::vector<ProductTypes> firstInFile { kClipvaultHD, kLayerbench, kCutoutia, kGrainbench, kAnimbench, kSwoopets, kQuickdeck,
                                                     kQuickdeckAE,
                                                     kQuickdeckMotion, kQuickdeckVegas, kQuickdeckPremiere, kShapebench, kTextures,
                                                     kQuilloraCollections,
                                                     kUmbralets };

struct ColumnRow
{
    const char* name;
    int width;
};

// A row's place is also the number that getNumberOfColumn gives: a new row belongs at the end, or
// the numbers after it shift.
static const ColumnRow columnRows[]
{
    { "LED", 20 }, { "Icon", 65 }, { "LEDWithFolder", 50 }, { "SongName", 100 }, { "Name", 95 }, { "Class", 65 }, { "Category", 85 },
    { "FileName", 100 }, { "DiscID", 80 }, { "Description", 125 }, { "ContentType", 100 }, { "Duration", 75 }, { "SourceResolution", 100 },
    { "Volume", 65 }, { "Keywords", 125 }, { "Artists", 100 }, { "Composers", 100 }, { "Lyricists", 100 }, { "Publisher", 100 },
    { "CopyrightInfo", 100 }, { "TempoMeter", 100 }, { "OriginalFramerate", 100 }
};

int getNumberOfColumn (const juce::String& storedName)
{
    // "LED" gives 1 and "OriginalFramerate" 22; an unknown name ends behind the last row and gives
    // 23.
    return 1 + (int) (std::find_if (std::begin (columnRows), std::end (columnRows), [&] (auto& row) { return storedName == row.name; })
                       - std::begin (columnRows));
}

void setBrowserDefaults (GeneralPreferences& general)
{
    general.newBrowserProducts = firstInFile;

    for (const auto& line : ProductLine::all())
    {
        if (line.browse.thumbnails)
        {
            general.thumbnailViews[line.type] = *line.browse.thumbnails;

            // Those in the fixed list stand there already and would appear twice.
            if (std::find (firstInFile.begin(), firstInFile.end(), line.type) == firstInFile.end())
                general.newBrowserProducts.push_back (line.type);
        }

        const auto isShown = [&] (const juce::String& name)
        {
            return std::find (line.browse.columns.begin(), line.browse.columns.end(), name) != line.browse.columns.end();
        };

        // A line that names no columns gets no entry at all; without this test it would get 22
        // hidden ones.
        if (! line.browse.columns.empty())
            for (const auto& column : columnRows)
                general.productHeaders[line.type].push_back ({ column.name, isShown (column.name) ? 1 : 0, column.width });
    }
}
