// The program with all product lines, in which the first start installed the demo volumes.
#pragma once

#include <korvane3/batch/BatchPanel.h>
#include <korvane3/browser/tree/TreeSection.h>
#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/shell/tests/TestProgram.h>
#include <platform/desktop/Folders.h>

// Sets up a program that knows all product lines and finds the demo discs as links under the
// volume root. Lines comes before Program among the bases of Roads, so its constructor runs first
// and its destructor last, and the lines stay set for as long as the Program part exists. A test
// then walks the tree with findRow, selects through choose, and can end one session and begin
// another with restart.
struct Lines
{
    Lines()
    {
        KvFacadeFactory::deleteInstance();
        KvFacadeFactory::setLines (ProductLine::all());

        for (const auto& disc : getDemoDiscs().findChildFiles (juce::File::findDirectories, false))    // as if they were mounted
        {
            const auto inserted = desktop::Folders::volumeRoots()[0].getChildFile (disc.getFileName());

            // A link may stay, since createSymbolicLink replaces one when told to overwrite. It
            // refuses where a real folder stands, so that has to go first.
            if (! inserted.isSymbolicLink())    // another test gave it pictures of its own
                inserted.deleteRecursively();

            disc.createSymbolicLink (inserted, true);
        }
    }

    ~Lines()
    {
        KvFacadeFactory::deleteInstance();
        KvFacadeFactory::setLines ({});
    }
};

struct Roads : Lines, Program
{
    Roads()    { KvUserPreferences::getInstance()->general().notifyWhenRenderingLayeredPhotoshopFiles = false; }

    void restart (const std::function<void()>& meanwhile, std::vector<test::ModalAnswers::Answer> given = {})
    {
        app->shutdown();
        delete KvDataModel::getInstance();
        delete KvStateManager::getInstance();
        meanwhile();
        // The answers exist only while start runs, so they serve the dialogs of the new session's
        // beginning and none that come later.
        test::ModalAnswers answers (std::move (given));
        start();
    }

    // Other tests' downloads, which a new catalog would offer while the user does something else.
    static void removePackages()
    {
        for (const auto& package : TzDPreferences::GetInstance()->getDefaultWatchFolder().findChildFiles (juce::File::findFiles, false))
            package.deleteFile();
    }

    static void watch (juce::Component&) {}    // a window that ends by itself

    static KvTreeViewItem* findRow (KvMyTreeViewItem& from, const juce::String& name)
    {
        if (auto* row = dynamic_cast<KvTreeViewItem*> (&from); row != nullptr && from.getUniqueName() == name)
            return row;

        // Rows are opened on the way down and stay open. A product line may have a section with a
        // tree of its own, which is searched before the row's sub-items.
        from.setOpen (true);

        if (auto* line = dynamic_cast<KvProductTreeItem*> (&from))
            if (auto* section = line->getSection())
                if (auto* row = findRow (*section->GetRootItem(), name))
                    return row;

        for (int i = 0; i < from.getNumSubItems(); ++i)
            if (auto* row = findRow (*from.getSubItem (i), name))
                return row;

        return nullptr;
    }

    static KvTreeViewItem* choose (KvMyTreeViewItem& from, const char* name)
    {
        // A missing row is reported by name and comes back as null, so callers have to check
        // before they go on from it.
        auto* row = findRow (from, name);
        EXPECT_NE (row, nullptr) << name;

        if (row != nullptr)
        {
            const juce::ScopedValueSetter<bool> byMouse (KvMyTreeViewItem::selectingByMouse, true);
            row->setSelected (true, true);
        }

        return row;
    }
};
