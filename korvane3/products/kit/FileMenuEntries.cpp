/*
 * Builds menu entries that show an item's files, open them in editors or send them to a host
 * application. The actions run after these methods have returned, so they hold copies of files,
 * paths and hosts, not references. A single file gets its action directly, several get a submenu
 * with their labels. Where a host's program lies is read from the preferences, and setUp changes
 * it there.
 */
#include <korvane3/products/kit/FileMenuEntries.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/kit/ExternalEditorsDialog.h>
#include <korvane3/remixer/export/QuickExport.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

bool HostApplication::isSetUp() const
{
    // path points to a member of the general preferences, so the same code serves each host, and
    // the current value is read at every call.
    const auto& known = KvUserPreferences::getInstance()->general().*path;
    return File::isAbsolutePath (known) && desktop::isThere (File (known));
}

void HostApplication::setUp() const
{
    // Cancelling leaves the stored path as it was.
    if (const auto chosen = chooseApplication (question); chosen != File())
    {
        KvUserPreferences::getInstance()->general().*path = chosen.getFullPathName();
        KvUserPreferences::getInstance()->WritePreferencesToFile();
    }
}

static void show (const ItemFile& wanted)
{
    // No file from locate ends this without a message; the one here is for a file that couldn't be
    // shown.
    if (const auto file = wanted.locate(); file != File() && ! desktop::reveal (file))
        Utilities::showErrorMessageDialog (TzDialogNotification, "No file manager could show " + file.getFullPathName() + ".");
}

MenuEntry MenuEntries::reveal (const String& name, std::vector<ItemFile> files, bool isEnabled)
{
    if (files.size() == 1)
        return actionForOne (name, [file = files.front()] { show (file); }, isEnabled);

    MenuTable choices;

    // Files that aren't installed stay in the list, but can't be chosen.
    for (const auto& file : files)
        choices.push_back (action (file.label, [file] { show (file); }, file.isInstalled));

    return subMenuForOne (name, choices, isEnabled);
}

MenuEntry MenuEntries::editors (const String& name, TypeOfExtrnlEditorReq kind, std::vector<ItemFile> files, bool isEnabled,
                                const String& setUpName)
{
    MenuTable entries;

    for (const auto& [editorName, path] : getEditors (kind))
    {
        // A juce::File wants an absolute path, so editors with an empty or relative one get no
        // entry.
        if (! File::isAbsolutePath (path))
            continue;

        MenuTable choices;

        // With one file the entry has the editor's name, with more the file's label. Two editors
        // and three files give two submenus of three entries. A file that isn't installed can
        // still be chosen if it names a disc, as it is located only then.
        for (const auto& file : files)
            choices.push_back (action (files.size() == 1 ? editorName : file.label,
                                       [file, editor = File (path)] { openInExternalEditor (file, editor); },
                                           file.isInstalled || file.disc.isNotEmpty()));

        entries.push_back (files.size() == 1 ? choices.front() : subMenuForOne (editorName, choices));
    }

    entries.push_back (separator());
    // The dots that mark a menu entry with a dialog don't belong in its title: "Setup..." gives
    // "Korvane3 - Setup".
    const auto title = "Korvane3 - " + setUpName.trimCharactersAtEnd (".");
    entries.push_back (action (setUpName, [=] { K4BrowserExtrnlEdtrStupComp::show (title, kind); }));
    return subMenuForOne (name, entries, isEnabled);
}

static MenuTable getWaysTo (const HostApplication& host, const MenuEntries::Ways& ways)
{
    MenuTable entries;

    // Whether the host is set up is asked now, while the entries are made. Setting it up later
    // doesn't enable the ones that exist.
    for (const auto& [way, send] : ways)
        entries.push_back (MenuEntries::actionForOne (way, send, host.isSetUp()));

    entries.push_back (MenuEntries::separator());
    entries.push_back (MenuEntries::action (host.setUpName, [host] { host.setUp(); }));
    return entries;
}

MenuEntry MenuEntries::sendTo (const String& name, const HostApplication& host, const Ways& ways, bool isEnabled)
{
    return subMenuForOne (name, getWaysTo (host, ways), isEnabled);
}

MenuEntry MenuEntries::sendProject (const String& name, const HostApplication& host, const Ways& ways)
{
    // The entries are made now and kept in the closure, while the menu is made from them each time
    // the closure runs.
    return [name, entries = getWaysTo (host, ways)] (juce::PopupMenu& menu, auto& context)
    {
        menu.addSubMenu (name, makeMenu (entries, context));
    };
}

MenuEntry MenuEntries::quickExport (const KvBatchItemDS& item)
{
    // The copy keeps the item as it is now, even if the original goes. It is shared because a
    // std::function must be copyable, which a unique_ptr inside would prevent.
    const Action show = [copy = std::shared_ptr<KvBatchItemDS> (item.createCopy())] { QuickExport::show (*copy); };
    return [show] (juce::PopupMenu& menu, auto& context)
    {
        // Disabled only in a menu at a button that isn't for one item.
        menu.addItem ("Quick Export...", ! context.isAtButton || context.isForOne(), false, show);
    };
}
