// Every command of the menus and keys can be used somewhere, and does what it says there.
#include "Roads.h"
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/frame/ShownItems.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/K3MovieDownloadStack.h>
#include <standin/StandIn.h>

using juce::String;

namespace
{
    // Notes the titles of dialogs, and closes them as Escape does.
    class Dismissed : juce::Timer
    {
    public:
        Dismissed()     { startTimer (1); }

        juce::StringArray titles;

    private:
        void timerCallback() override
        {
            auto* dialog = juce::Component::getCurrentlyModalComponent();

            if (dialog == nullptr || ! closing.insert (dialog).second)
                return;

            titles.add (dialog->getName());
            juce::ModalComponentManager::getInstance()->attachCallback (dialog, juce::ModalCallbackFunction::create ([this, dialog] (int) { closing.erase (dialog); }));
            dialog->exitModalState (0);
        }

        std::set<juce::Component*> closing;
    };

    struct EveryCommand : Roads
    {
        using Facts = std::map<String, String>;

        static KvBatchComponent& panel()    { return *KvBatchComponent::getPanel(); }

        static Facts look()
        {
            const auto& state = *KvStateManager::getInstance();
            const auto is = [] (bool shown) { return String (shown ? "shown" : "hidden"); };
            Facts facts
            {
                { "card", String (state.getActiveWindowState()) },
                { "tree", is (state.isProductShown()) },
                { "batch list", is (state.isBatchShown()) },
                { "settings", is (state.isSettingsShown()) },
                { "downloads", is (K3MovieDownloadStack::GetInstance()->IsDownloadsWindowVisible()) },
                { "listed", String (panel().getBatchListCount()) },
                { "chosen", String (panel().getNumSelectedItems()) },
                { "searches", String (KvUserPreferences::getInstance()->getSearchHistory().size()) },
                { "window", window().getBounds().toString() }
            };

            if (auto* items = getItemsInView())
                facts["selected"] = String (items->getNumSelectedItems());

            if (auto* player = getActivePlayer())
            {
                facts["player"] = player->isMoviePlaying() ? "plays" : "waits";
                const auto picture = test::picture (*player);
                const juce::Image::BitmapData pixels (picture, juce::Image::BitmapData::readOnly);
                facts["picture"] = String::toHexString ((juce::int64) std::hash<std::string_view>() ({ (const char*) pixels.data, (size_t) (pixels.lineStride * pixels.height) }));
            }

            return facts;
        }
    };
}

TEST_F (EveryCommand, Explore)
{
    standin::StandIn servers;
    window().setSize (1300, 850);

    const std::pair<const char*, std::function<void()>> places[]
    {
        { "start", [] {} },
        { "swoopets", [] { choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Swoopets Demo"); KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->selectAllItems(); } },
        { "batch", [] { send (Event::addToBatch); } },
        { "edit", [] { send (Event::editBatchItem); } }
    };

    for (auto& [name, go] : places)
    {
        go();
        juce::Array<int> ids;
        auto& commands = window().getApplicationCommandManager();
        KvApplicationCommandTarget target;
        target.getAllCommands (ids);

        for (int id : ids)
        {
            juce::ApplicationCommandInfo info (id);
            target.getCommandInfo (id, info);

            if ((info.flags & juce::ApplicationCommandInfo::isDisabled) != 0 || id == juce::StandardApplicationCommandIDs::quit)
            {
                std::cout << name << " " << id << " " << info.shortName << ": disabled\n";
                continue;
            }

            if (id == 100 || id == 101 || id == 102 || id == 103 || id == 104)
                continue;

            const auto before = look();
            Dismissed dialogs;
            const auto start = juce::Time::getMillisecondCounterHiRes();
            commands.invokeDirectly (id, false);
            test::pumpPosted();
            std::cout << name << " " << id << " " << info.shortName << ": " << (int) (juce::Time::getMillisecondCounterHiRes() - start) << " ms; ";

            for (auto& title : dialogs.titles)
                std::cout << "dialog " << title << "; ";

            for (auto& [fact, value] : look())
                if (before.count (fact) == 0 || before.at (fact) != value)
                    std::cout << fact << " " << value << "; ";

            std::cout << std::endl;
        }
    }
}
