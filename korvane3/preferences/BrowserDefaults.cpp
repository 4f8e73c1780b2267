/*
 * Fills the preferences with the browsers' starting state from fixed tables. One pass over the
 * thumbnail rows gives the list of products and the view of each; a second one crosses the column
 * names of three products with the table of widths. The product list and the headers are appended
 * to, so both must be empty before, or their entries would be doubled.
 */
#include <korvane3/preferences/BrowserDefaults.h>

// The inner braces of a row fill the view by position, so its values must keep their order.
struct ThumbnailRow
{
    ProductTypes type;
    GeneralPreferences::ThumbnailView view;
};

static const ThumbnailRow thumbnailRows[]     // in the order of the preference file
{
    //                     size  cells fixed shown  name   icons
    { kClipvaultHD,         { 213, 3, true, 213, true,  false } },
    { kLayerbench,          { 160, 3, true, 160, true,  false } },
    { kCutoutia,            { 160, 3, true, 160, true,  false } },
    { kGrainbench,          { 120, 5, true, 120, true,  false } },
    { kAnimbench,           { 213, 5, true, 213, false, true } },
    { kSwoopets,            { 213, 3, true, 213, true,  false } },
    { kQuickdeck,           { 213, 5, true, 213, false, false } },
    { kQuickdeckAE,         { 213, 5, true, 213, false, false } },
    { kQuickdeckMotion,     { 213, 5, true, 213, false, false } },
    { kQuickdeckVegas,      { 213, 5, true, 213, false, false } },
    { kQuickdeckPremiere,   { 213, 5, true, 213, false, false } },
    { kShapebench,          { 300, 3, true, 300, false, false } },
    { kTextures,            { 160, 3, true, 160, false, false } },
    { kQuilloraCollections, { 300, 3, true, 300, false, false } },
    { kUmbralets,           { 213, 5, true, 213, false, false } }
};

struct ColumnRow
{
    const char* name;
    int width;
};

// Columns are stored in this order, whatever the order in which a product names them.
static const ColumnRow columnRows[]
{
    { "LED", 20 }, { "Icon", 65 }, { "LEDWithFolder", 50 }, { "SongName", 100 }, { "Name", 95 }, { "Class", 65 }, { "Category", 85 },
    { "FileName", 100 }, { "DiscID", 80 }, { "Description", 125 }, { "ContentType", 100 }, { "Duration", 75 }, { "SourceResolution", 100 },
    { "Volume", 65 }, { "Keywords", 125 }, { "Artists", 100 }, { "Composers", 100 }, { "Lyricists", 100 }, { "Publisher", 100 },
    { "CopyrightInfo", 100 }, { "TempoMeter", 100 }, { "OriginalFramerate", 100 }
};

void setBrowserDefaults (GeneralPreferences& general)
{
    for (const auto& row : thumbnailRows)
    {
        general.newBrowserProducts.push_back (row.type);
        general.thumbnailViews[row.type] = row.view;
    }

    // A name must match a row of columnRows exactly; one that doesn't is never looked up and has
    // no effect.
    const std::map<ProductTypes, juce::StringArray> shownColumns
    {
        { kClipvaultHD, { "LED", "Icon", "FileName", "DiscID", "Description", "ContentType", "Duration", "SourceResolution", "Volume" } },
        { kLayerbench,  { "LED", "Icon", "FileName", "DiscID", "ContentType", "Duration", "SourceResolution", "Volume", "Keywords", "OriginalFramerate" } },
        { kTunecrate,   { "LEDWithFolder", "SongName", "DiscID", "Duration", "Keywords", "Composers" } }
    };

    // Each of these products gets all 22 columns, so that a hidden one has its entry and width,
    // too: kTunecrate has 6 with visibility 1 and 16 with 0.
    for (const auto& [product, shown] : shownColumns)
        for (const auto& column : columnRows)
            general.productHeaders[product].push_back ({ column.name, shown.contains (column.name) ? 1 : 0, column.width });
}
