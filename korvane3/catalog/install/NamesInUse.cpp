/*
 * Compares names that are about to be installed with those in the catalog, and gives the title of
 * one that is alike but not equal. Each check puts the new names into a Search, runs rows of the
 * database through look(), and calls getFound() after the last row, since an equal name in a later
 * row can still cancel an earlier match. Disc ids, stems of packages and fonts are compared in the
 * space of folders, names of volumes and again fonts in that of volumes.
 */
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/NamesInUse.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/state/LineRoles.h>
#include <platform/desktop/SameName.h>

using juce::String;

// Cuts at the last dot: "a.b.tzproject" gives "a.b", and a name without a dot stays whole.
static String stemOf (const String& package)    { return package.upToLastOccurrenceOf (".", false, false); }
static String lineOfFonts()    { return ProductNames::getProductNameOnProductType (LineRoles::fonts); }

namespace
{
    class Search
    {
    public:
        explicit Search (const std::set<String>& names)    // a package can have thousands
        {
            // An empty name gets no forms, so a caller can pass one without it matching anything.
            for (const auto& name : names)
                for (const auto& form : name.isNotEmpty() ? desktop::formsOf (name) : std::set<String>())
                    wanted.emplace (form, name);
        }

        // Whether the user has it is asked last, as that may take a while.
        void look (const String& used, const String& title, const std::function<bool()>& isUsers = [] { return true; })
        {
            // An equal name goes to inUse, another spelling to alike, under the name that was
            // wanted. The first title found for a name is kept.
            for (const auto& form : desktop::formsOf (used))
                if (const auto name = wanted.find (form); name != wanted.end() && isUsers())
                    used == name->second ? (void) inUse.insert (used) : (void) alike.emplace (name->second, title);
        }

        String getFound() const
        {
            // With "A" and "B" in alike and "A" in inUse, the title stored for "B" is returned.
            const auto found = std::find_if (alike.begin(), alike.end(), [&] (auto& one) { return ! inUse.contains (one.first); });
            return found != alike.end() ? found->second : String();
        }

    private:
        std::map<String, String> wanted, alike;    // names by form, and titles of what is alike by name
        std::set<String> inUse;
    };
}

enum Space { folders, volumes };

static String findAmong (Space space, const std::set<String>& names)
{
    using namespace KorvaneDB;
    Search search (names);

    for (const auto row : select ("SELECT volumeName, previewDiscId, productInfo, option FROM All_Products_Table WHERE previewDiscId <> "
                                  "''"))
    {
        const auto volume = row.text (0), disc = row.text (1);
        // Among folders, a disc that isn't the user's counts as well, unless it is only told of.
        // Among volumes it has to be the user's.
        search.look (space == volumes ? volume : disc, volume, [&]
        {
            return MadeForVolume::isUsers (disc, row.integer (2), row.integer (3))
                || (space == folders && ! MadeForVolume::isOnlyTold (disc));    // he may have kept its previews
        });
    }

    // The CASE has no ELSE, so rows of other types have NULL as their font and are here for their
    // package name alone.
    for (const auto row : select ("SELECT DISTINCT qff_file_name, CASE WHEN type2 = ?1 THEN VID END FROM Tz_Download_Contents WHERE type2 = "
                                  "?1 OR qff_file_name LIKE '%.tzproject'", lineOfFonts()))
    {
        const auto package = row.text (0), font = row.text (1);

        if (space == folders && package.endsWithIgnoreCase (".tzproject"))
            search.look (stemOf (package), package);

        if (font.isNotEmpty())
            search.look (font, package);
    }

    return search.getFound();
}

String NamesInUse::findAlike (const String& folder, const String& volume)
{
    // These are two searches of their own: a folder that exists exactly doesn't hide a volume that
    // is only alike.
    const auto found = findAmong (folders, { folder });
    return found.isNotEmpty() ? found : findAmong (volumes, { volume });
}

static constexpr const char* fontLibrary = "your font library";

String NamesInUse::findAlike (const ContentInstall& download)
{
    const auto name = download.getNameInRows(), extension = download.package.getFileExtension();
    std::set<String> fonts;

    for (const auto& content : download.contents)
        if (content.columns["type2"] == lineOfFonts())
            fonts.insert (content.columns["VID"]);

    // Such a font is refused before the database is asked, so it makes no difference what the user
    // has.
    if (std::ranges::any_of (fonts, isOfFontLibrary))
        return fontLibrary;

    Search packages ({ stemOf (name) });    // a dot at its end stands before the extension

    String found;    // the extension can have capitals, too

    // Packages whose names differ in the capitals of the extension have equal stems, which Search
    // would take for the same name. So they are caught here first, unless the catalog has exactly
    // the new name.
    for (const auto& package : KorvaneDB::textsOf ("SELECT DISTINCT qff_file_name FROM Tz_Download_Contents"))
        if (package != name && package.equalsIgnoreCase (name) && ! KorvaneDB::IsDownloadedContentExistsInDB (name))
            found = package;
        else if (package.endsWithIgnoreCase (extension))
            packages.look (stemOf (package), package);

    if (found.isEmpty())
        found = packages.getFound();

    // The fonts are compared last, and the volumes only if no folder was alike.
    for (const auto space : { folders, volumes })
        if (found.isEmpty() && ! fonts.empty())
            found = findAmong (space, fonts);

    return found;
}

bool NamesInUse::isOfFontLibrary (const String& volume)
{
    const char* const parts[] { "My Fonts", "Font Layouts", "Open Type Fonts", "Textures", "Patterns", "Gradient", "GradientMatte" };
    return std::ranges::any_of (parts, [&] (auto* part) { return desktop::areAlike (volume, part); });
}

String NamesInUse::tellAlike (const String& found)
{
    // This compares the text, not the pointer, so the constant can travel through a String.
    if (found == fontLibrary)
        return " is that of a part of " + found + ".";

    return " is nearly that of " + found.quoted() + ", which you have. Uninstall that first if you don't need it.";
}
