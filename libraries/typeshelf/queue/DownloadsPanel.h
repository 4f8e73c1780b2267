// The panel of the download queue: what the customer has bought, what is on its way, and what has arrived. Its owner starts the
// download manager when he shows it.
#pragma once

#include <netfetch/ServiceWorker.h>
#include <typeshelf/CustomerSession.h>
#include <typeshelf/queue/DownloadTable.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/lists/KeyboardKeepingDragContainer.h>

class DQController : public juce::Component, public KeyboardKeepingDragContainer, DQConnection::Listener, GeneralUtils::AccountListener,
                     juce::Timer
{
public:
    struct Host
    {
        std::function<juce::File()> getPurchasesFolder;
        std::function<bool()> isSimultaneous;
        std::function<void (bool)> setSimultaneous;
        std::function<void (const juce::String&)> showStatus;
        std::function<void (const juce::File&)> open;    // it may not be there any more
    };

    explicit DQController (Host);
    ~DQController() override;

    static void ChangeNoOfDownloads (bool simultaneous)    { DQConnection::GetInstance().SetMaxNoOfDownloads (simultaneous ? 3 : 1); }

    void scanForNewItems();
    void askForOptions();

    void resized() override;
    void paint (juce::Graphics&) override;
    void lookAndFeelChanged() override;

private:
    DownloadTable::Description describeAvailable();
    DownloadTable::Description describeQueue();
    DownloadTable::Description describeDownloaded();
    void listsChanged() override;
    void accountChanged() override;
    void timerCallback() override;
    void fetch (const FPBDownloadItem&) const;
    void resume (const FPBDownloadItem&) const;
    void showMenu();

    const Host host;
    std::map<juce::String, double> moving;    // into the queue, by address: how far the bar is that shows it
    bool isScanning = false;

    DownloadTable available, queue, downloaded;

    struct Tabs : juce::TabbedComponent
    {
        Tabs() : TabbedComponent (juce::TabbedButtonBar::TabsAtTop) {}
        juce::TabBarButton* createTabButton (const juce::String&, int) override;
    } tabs;

    KvImageToggleButton optionsButton { "Download Options" };
    ServiceWorker worker;
};
