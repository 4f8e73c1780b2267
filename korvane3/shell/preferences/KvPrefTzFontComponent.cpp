/*
 * Lists the font packages of each volume and changes those of the user. Choosing a row on the left
 * leads to showFonts(), which fills the table with one folder per volume for "Show All", or with
 * the fonts of one volume: the standard ones from the database's records, then the user's from the
 * files in their folder. Renaming, duplicating and deleting work on the package files themselves,
 * and a font's name and description are stored as attributes in its package.
 */
#include <korvane3/shell/preferences/KvPrefTzFontComponent.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/files/DeletionByUser.h>
#include <qffcodec/PackageWriter.h>

using juce::File;
using juce::String;

static constexpr auto product = "Tz Fonts", showAll = "Show All", fontKinds = "tzfont;myfont";

static File ownFolderOf (const String& volume)    { return PresetUtilities::GetFolderOfLooks (volume, "My"); }

// Looks that were saved for installed fonts belong to no volume.
static juce::StringArray listVolumes()
{
    auto names = NewKorvaneDB::GetVolumeNames (product);

    // This folder is offered only while it holds a package, since an empty one would just add an
    // empty row.
    if (! PresetUtilities::findPackages (ownFolderOf (gMyFontsPresetFolderName), fontKinds, true).empty())
        names.addIfNotAlreadyThere (gMyFontsPresetFolderName);

    return names;
}

KvPrefTzFontComponent::KvPrefTzFontComponent() : ListPreferencePage (300), volumes (listVolumes())
{
    // In "Show All" the rows are folders, not fonts. The count passed on is then 0, whatever is
    // selected, as the buttons work on fonts only.
    fonts.onSelectionChanged = [this] { enableButtons (getVolume().isNotEmpty() ? (int) fonts.getSelected().size() : 0); };
    fonts.onBack = [this] { typeList.selectRow (showAllRow); };
    // The first volume is at row 2, so index 0 gives row 2. For an unknown volume indexOf()
    // returns -1, which gives row 1, "Show All".
    fonts.onOpenFolder = [this] (const String& volume) { typeList.selectRow (firstVolumeRow + volumes.indexOf (volume)); };
    fonts.onEdited = [this] (auto& font, auto& name, auto& description) { describe (font, name, description); };

    typeList.setTitle ("Font volumes");
    setContent (fonts);
    // Last, as it leads to showFonts(), which needs the table and the volumes.
    typeList.selectRow (showAllRow);
}

void KvPrefTzFontComponent::paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected)
{
    const auto name = row == productRow ? product : row == showAllRow ? showAll : volumes[row - firstVolumeRow];
    paintType (g, name, juce::Rectangle (width, height).withTrimmedLeft (row == productRow ? 11 : 19), isSelected);

    if (row == productRow)
        g.drawImageAt (isOpen ? "arrow_down.png"_skin : "arrow_normal.png"_skin, 3, 4);
}

void KvPrefTzFontComponent::listBoxItemClicked (int row, const juce::MouseEvent&)
{
    if (row != productRow)
        return;

    // Closing leaves getNumRows() at 1, so the list has to be told of the new count; the repaint
    // turns the arrow.
    isOpen = ! isOpen;
    typeList.updateContent();
    typeList.repaint();
}

void KvPrefTzFontComponent::backgroundClicked (const juce::MouseEvent&)    { typeList.deselectAllRows(); }

//---- Listing

static ListBoxFontData rowFor (const File& package, const String& nameWithoutOne, ListBoxFontData::Type type)
{
    // The package's own attributes come first; the name passed in and the product's name stand in
    // for those it lacks.
    const TextureImporter contents (package);
    return { type, package, contents.getInfo().getStringAttribute ("presetName", nameWithoutOne),
             contents.getInfo().getStringAttribute ("description", product) };
}

// A disc can have 100,000 ids, which all name one package.
static void addStandardFonts (std::vector<ListBoxFontData>& rows, const String& volume, const std::vector<File>& packages)
{
    // Ids and file names are matched without regard to case, so the id "abc" finds a file "Abc".
    // Of files whose names differ only in case, the first one is kept.
    const auto comesFirst = [] (const String& a, const String& b) { return a.compareIgnoreCase (b) < 0; };
    std::map<String, File, decltype (comesFirst)> files;
    // Holds the finished row for each id, so a package is opened once however many records name
    // it.
    std::map<String, ListBoxFontData> known;

    for (const auto& file : packages)
        files.try_emplace (file.getFileNameWithoutExtension(), file);

    for (const auto& record : NewKorvaneDB::GetFontItems (product, volume))
    {
        const auto& id = record.presetName;
        // Each record gets a row, but only the first with its id is new: three records with one id
        // give three rows and one call of rowFor().
        const auto [row, isNew] = known.try_emplace (id);

        // An id without a file still gets a row, with an empty path; duplicateSelected() reports
        // such a font as not found.
        if (const auto file = files.find (id); isNew)
            row->second = rowFor (file != files.end() ? file->second : File(), id, ListBoxFontData::standard);

        rows.push_back (row->second);
    }
}

void KvPrefTzFontComponent::showFonts()
{
    juce::MouseCursor::showWaitCursor();
    // Hides the wait cursor on every way out, an exception included.
    const juce::ScopeGuard whenAllAreRead { [] { juce::MouseCursor::hideWaitCursor(); } };
    // Empty unless a volume's row is selected. Row 3 gives volumes[1], while "Show All" gives
    // index -1 and no selection gives -3, for which StringArray returns an empty string.
    const auto volume = getVolume();
    const auto standardOf = [] (const String& name) { return PresetUtilities::findPackages (presetFolderOf (name), fontKinds, true); };
    const auto find = [] (const std::vector<File>& packages, const String& pattern)
    {
        const auto found = std::find_if (packages.begin(), packages.end(),
                                         [&] (auto& file) { return file.getFileNameWithoutExtension().matchesWildcard (pattern, true); });
        return found != packages.end() ? *found : File();
    };

    std::vector<ListBoxFontData> rows;

    if (typeList.getSelectedRow() == showAllRow)
        for (const auto& name : volumes)
        {
            const auto packages = standardOf (name);
            // A folder is represented by its package for all layers, or else by the first one
            // found. A volume without packages gets an empty File.
            const auto parent = find (packages, "Parent - All Layers*");
            rows.push_back ({ ListBoxFontData::folder, parent != File() ? parent : find (packages, "*"), name, "..." });
        }

    // Never filled together with the folders above, as "Show All" has no volume. For the product's
    // row, or with no row selected, the table ends up empty.
    if (volume.isNotEmpty())
    {
        addStandardFonts (rows, volume, standardOf (volume));

        for (const auto& package : PresetUtilities::findPackages (ownFolderOf (volume), fontKinds, true))
            rows.push_back (rowFor (package, package.getFileNameWithoutExtension(), ListBoxFontData::my));
    }

    fonts.SetFontItems (std::move (rows), volume.isNotEmpty());
}

//---- Changes

static bool changeInfo (const File& package, std::initializer_list<std::pair<const char*, String>> attributes)
{
    return PresetUtilities::ChangeInfo (package, [&] (juce::XmlElement& info)
    {
        for (const auto& [name, value] : attributes)
            info.setAttribute (name, value);
    });
}

void KvPrefTzFontComponent::describe (ListBoxFontData& font, const String& name, const String& description)
{
    // The refusal counts only if the name differs from the present one, so a change of the
    // description alone is not stopped by it.
    if (const auto refusal = PresetUtilities::refuseName (font.path, name); name != font.name && refusal.isNotEmpty())
        return tell (refusal);

    // The package is written first. If that fails, the row keeps its old name and description and
    // still matches the file.
    if (! changeInfo (font.path, { { "presetName", name }, { "description", description } }))
        return tell ("'" + font.name + "' could not be changed.");

    font.name = name;
    font.description = description;
    areChanged = true;
}

void KvPrefTzFontComponent::renameSelected()
{
    // Only starts the edit in the table; a finished one arrives in describe() through onEdited.
    if (const auto selected = fonts.getSelected(); selected.size() == 1)
        selected.front().type == ListBoxFontData::my ? fonts.RenameSelectedRow() : tell ("Cannot rename Predefined Tz Fonts");
}

// Any download can name a look of another one, whose file it is. None: it came from a disc, and has the letters of that.
static String findOriginOfLetters (const String& volume, const File& look)
{
    // With packages A and B, a look held by B gives B, one held by the volume itself gives an
    // empty string, and one held by anything else gives A. With no packages at all, packages[0] is
    // an empty string too.
    const auto packages = KorvaneDB::findPackagesWith (volume, look.getFileNameWithoutExtension());
    const auto holder = packages.isEmpty() ? String() : Holders ({}).nameHolder (look);
    return packages.contains (holder) ? holder : holder == volume ? String() : packages[0];
}

void KvPrefTzFontComponent::duplicateSelected()
{
    const auto folder = ownFolderOf (getVolume());
    // Grows with each copy below, so that two copies made in one run don't get the same name.
    auto names = fonts.getNames();
    bool areFound = true, areCopied = true;

    for (const auto& font : fonts.getSelected())
    {
        // A missing file is noted and passed over; the other fonts are still copied.
        if (! font.path.existsAsFile())
        {
            areFound = false;
            continue;
        }

        const auto copy = PresetUtilities::newPackageFor (folder, "copy of " + font.path.getFileNameWithoutExtension(),
                                                          font.path.getFileExtension());
        // The copy is made and changed under a temporary name and replaces the target only when
        // complete, so a failure half way leaves no unfinished package in the list. The temporary
        // file is deleted when this goes out of scope.
        const juce::TemporaryFile unfinished (copy, juce::TemporaryFile::useHiddenFile);
        const auto info = TextureImporter (font.path).getInfo();
        // The mark is inherited: a copy of a standard font gets it, and so does a copy of that
        // copy, although its source is already the user's.
        const bool isOfOthers = font.type != ListBoxFontData::my || info.getBoolAttribute (copiedFromOthers);
        // A user's font carries its origin in its info, and the copy takes it over; for a standard
        // one it has to be looked up.
        const auto lettersFrom = font.type == ListBoxFontData::my ? info.getStringAttribute (originOfLetters)
                                                                  : findOriginOfLetters (getVolume(), font.path);
        names.add (getNameOfCopy (font.name, names));

        // The first step that fails ends the chain for this font, so the target is replaced only
        // after the info was changed. areCopied stands last, because in front it would keep the
        // later fonts from being copied after one failure. The info gets the name of the final
        // file, not of the temporary one.
        areCopied = folder.createDirectory() && font.path.copyFileTo (unfinished.getFile())
                     && changeInfo (unfinished.getFile(),
                                    { { "presetName", names.strings.getLast() }, { "UniqueID", PackageWriter::newUniqueId() },
                                      { "FileName", copy.getFileName() }, { copiedFromOthers, String ((int) isOfOthers) },
                                      { originOfLetters, lettersFrom } })
                     && unfinished.overwriteTargetFileWithTemporary() && areCopied;
    }

    showFonts();

    if (! areFound)
        tell ("Item(s) not found");

    if (! areCopied)
        tell ("A font could not be duplicated.");
}

void KvPrefTzFontComponent::deleteSelected()
{
    auto selected = fonts.getSelected();

    // Takes the standard fonts out of the selection and tells so; what remains are the user's, and
    // only for those does the question follow.
    if (std::erase_if (selected, [] (auto& font) { return font.type != ListBoxFontData::my; }) > 0)
        tell ("Cannot delete Predefined Tz Fonts");

    if (selected.empty() || ! mayDelete())
        return;

    std::vector<File> packages;

    for (const auto& font : selected)    // he may have selected one too many
        packages.push_back (font.path);

    const auto deletion = Utilities::deleteForUser (packages);
    // Listed again whatever the outcome, since some of the files may be gone even if another
    // failed.
    showFonts();

    if (deletion == Utilities::Deletion::failed)
        tell ("A font could not be deleted.");
}
