#include <korvane3/shell/KorvaneApp.h>
#include <korvane3/batch/RendersLeftBehind.h>
#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/catalog/BegunJobs.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/shell/ApplicationUpdates.h>
#include <korvane3/shell/KorvaneSplashScreen.h>
#include <korvane3/shell/MovedHome.h>
#include <korvane3/shell/SharedFiles.h>
#include <korvane3/shell/WindowPlacement.h>
#include <kit/KvLogger.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/files/FirstLines.h>
#include <widgetry/SkinTooltipWindow.h>
#include <kit/skin/SkinFiles.h>
#include <kit/system/DesktopRequests.h>
#include <kit/web/WebLinks.h>
#include <motionstage/engine/RenderEngineInterface.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <platform/DamagedFile.h>
#include <platform/FullDriveWatch.h>
#include <platform/LeftBehind.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/Trash.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/MessagesTogether.h>
#include <widgetry/dialogs/TzDialog.h>
#include <widgetry/skin/SkinSelector.h>
#include <csignal>
#include <future>

using juce::String;

KorvaneApp::KorvaneApp() = default;
KorvaneApp::~KorvaneApp() = default;

static bool isEnding()    { return juce::MessageManager::getInstance()->hasStopMessageBeenSent(); }

// The toolkit ends the program in good order for an interrupt only; a desktop session that ends sends the other signals.
static void endOnSignals()
{
    static const auto endInGoodOrder = std::signal (SIGINT, SIG_IGN);

    for (const int signal : { SIGINT, SIGTERM, SIGHUP })
        if (std::signal (signal, [] (int) { endInGoodOrder (SIGINT); }) == SIG_IGN && signal == SIGHUP)
            std::signal (signal, SIG_IGN);    // it was started to outlive its terminal
}

void KorvaneApp::initialise (const String&)
{
    endOnSignals();

    KvLogger::getInstance();
    CocoaK3Utils::LoadCrashReporter();
    desktop::SingleInstance::onLaunch ([this] (const desktop::SingleInstance::Launch& launch)
    {
        launches.push_back (launch);
        openArguments (launch.arguments);
    });
    openArguments (getCommandLineParameterArray());
    KvEventHandler::getInstance()->handleEvent (Event::startApplication);
}

//---- Start

void KorvaneApp::start()
{
    // The installed fonts are read while the display answers.
    const auto fonts = std::async (std::launch::async, [] { juce::Font::findAllTypefaceNames(); });
    const bool isAnybodyThere = std::ranges::none_of (documents, OpenedDocument::isToBeRendered);
    MovedHome::noteOrigin();

    const auto prepareLook = [&]
    {
        if (look != nullptr)
            return;

        juce::Desktop::getInstance();
        fonts.wait();
        look = std::make_unique<KvLookAndFeel>();
        juce::LookAndFeel::setDefaultLookAndFeel (look.get());
    };

    if (isAnybodyThere && ! MovedHome::areSettingsTrusted())
    {
        prepareLook();

        if (! MovedHome::maySettingsBeUsed())
            return quit();
    }

    MovedHome::correctSettings();
    prepareSharedFiles();
    prepareLook();
    tooltips = std::make_unique<SkinTooltipWindow>();

    KorvaneSplashScreen splash;
    splash.show();

    if (isAnybodyThere)
        MovedHome::askAboutLinks();

    if (! hasEnoughSpace() || ! prepareCatalog())
        return quit();

    KvPathsManager::getInstance()->loadAllPathsFromXML();
    const bool hadPreferences = KvUserPreferences::preferenceFile().existsAsFile(), hasPreferences = loadPreferences();
    splash.waitUntilPainted();    // what follows can keep the message thread busy for long

    if (ApplicationUpdates::InstallKorvaneUpdates (documents))
        return quit();

    documents.addArray (ApplicationUpdates::takeKeptDocuments());
    MovedHome::correctCatalog();
    MovedHome::tellFormerHome();
    auto notices = settleBegunJobs();

    if (hadPreferences && ! hasPreferences)
        notices.add ("Your preferences could not be read, so Korvane starts with its own. The damaged file is kept in "
                     + KvUserPreferences::preferenceFile().getParentDirectory().getFullPathName() + ".");

    ProgramStep::runAll (ProgramStep::beforeWindow);

    if (isEnding())    // a dialog was open when the user logged out
        return;

    window = std::make_unique<KvApplicationWindow>();
    KvEventHandler::getInstance()->mainWindow = window.get();
    placeMainWindow (*window, hasPreferences);
    window->setVisible (true);

    isStarting = false;
    juce::MessageManager::callAsync ([this, notices]
    {
        std::optional<MessagesTogether> afterRender;

        if (std::ranges::any_of (documents, OpenedDocument::isToBeRendered))    // nobody may sit here
            afterRender.emplace();

        ProgramStep::runAll (ProgramStep::windowShown);

        desktop::isUserAtWork = true;

        for (const auto& notice : notices)
            Utilities::showErrorMessageDialog (TzDialogNotification, notice);

        tellOfFilesAside();
        hasToldNotices = true;

        if (! afterRender)
            return;

        timerCallback();
        afterRender.reset();

        if (! MovedHome::areSettingsTrusted())    // the next start asks, when somebody is there
            quit();
    });
    startTimer (1);    // the documents come second: a list that was not saved is back by then
}

// From now on, and of those that were found meanwhile. Any thread finds them, and doesn't wait until the user has read it.
void KorvaneApp::tellOfFilesAside()
{
    desktop::onSetAside ([] (auto& file, auto& kept)
    {
        if (file.getFileName().startsWith (KvUserPreferences::preferenceFile().getFileName()))    // the start tells of these
            return;

        const auto text = file.getFullPathName() + " could not be read, so Korvane 3 begins it anew. The damaged file is kept as "
                        + kept.getFullPathName() + ".";
        juce::MessageManager::callAsync ([text] { Utilities::showErrorMessageDialog (TzDialogNotification, text); });
    });

    desktop::onStayingAway ([] (auto& files)
    {
        constexpr int mostShown = 5;
        const auto text = "Files that had made way for an install which was not completed can't come back, as their folders lead elsewhere "
                          "now. You find them here:\n\n" + firstLines (files, mostShown);
        juce::MessageManager::callAsync ([text] { Utilities::showErrorMessageDialog (TzDialogNotification, text); });
    });
}

bool KorvaneApp::hasEnoughSpace()
{
    if (juce::File::getSpecialLocation (juce::File::tempDirectory).getBytesFreeOnVolume() >= desktop::FullDriveWatch::neededToStart)
        return true;

    Utilities::showErrorMessageDialog ("Warning",
                                       "Low disc space on your OS drive. Korvane might behave erratically. Kindly clear some disc space on "
                                       "your OS drive and relaunch Korvane.");
    return juce::ModifierKeys::getCurrentModifiersRealtime().isCommandDown();    // for those who insist
}

bool KorvaneApp::loadPreferences()
{
    auto& preferences = *KvUserPreferences::getInstance();
    const auto file = KvUserPreferences::preferenceFile();
    const bool isThere = file.existsAsFile();
    juce::Logger::writeToLog (isThere ? "Preference File is Found" : "Preference File is not Found");

    const bool wereLoaded = isThere && preferences.loadPreferencesFromXmlFile (file);

    RenderEngineInterface::SessionInitialize (preferences.general().renderMode != GeneralPreferences::hardwareRenderer);
    KvStateManager::getInstance()->savePreferences = true;

    auto& skin = SkinSelector::getSkinInstance();
    preferences.setSkinType (skin.getSkinType());    // the list of skins knows which one is in use

    if (const SkinFiles files (skin.getSkinType()); files.needsUnpacking() && files.unpack())
        skin.getValuesFromXml();

    return wereLoaded;
}

//---- What later launches bring, and the first one

void KorvaneApp::openArguments (const juce::StringArray& arguments)
{
    const auto named = OpenedDocument::readArguments (arguments);

    for (const auto& document : named)
        anotherInstanceStarted (document);

    if (named.isEmpty())
        anotherInstanceStarted ({});    // the window comes to the front all the same
}

void KorvaneApp::anotherInstanceStarted (const String& document)
{
    juce::Logger::writeToLog ("Command = " + document);

    documents.addIfNotAlreadyThere (document);
    documents.removeEmptyStrings();

    if (! isStarting)
        startTimer (1);    // not within the toolkit's call: a document may open dialogs
}

// What the user opens comes after the first messages, which tell what has become of his last list, and after those about what he has opened
// at the same time. Who has a list rendered may not sit here: it comes after other jobs, whatever is opened meanwhile.
int KorvaneApp::findNextDocument() const
{
    const bool isBusy = OpenedDocument::isOpening() || TzDialog::isAnyRunning() || juce::Component::getCurrentlyModalComponent() != nullptr;
    const bool canUserOpen = hasToldNotices && (! OpenedDocument::isOpening() || OpenedDocument::isRendered());

    for (int i = 0; i < documents.size(); ++i)
        if (! OpenedDocument::isToBeRendered (documents[i]))
            return canUserOpen ? i : -1;
        else if (! isBusy)
            return i;

    return -1;
}

// One that was left open, as that of last night's list, makes way for a list that is to be rendered.
void KorvaneApp::closeMessageLeftOpen()
{
    const auto& modal = *juce::ModalComponentManager::getInstance();
    auto* message = dynamic_cast<TzDialog*> (modal.getModalComponent (0));

    if (modal.getNumModalComponents() == 1 && message != nullptr && message->body.getNumButtons() == 1
         && std::ranges::all_of (documents, OpenedDocument::isToBeRendered))
    {
        messagesLeftOpen.addIfNotAlreadyThere (message->body.getDescription());
        message->exitModalState (0);
    }
}

void KorvaneApp::timerCallback()
{
    // A document would take an open menu for a dialog. It is gone a moment later.
    if (! documents.isEmpty() && juce::PopupMenu::dismissAllActiveMenus())
        return;

    stopTimer();

    if (isEnding())    // whoever waits starts the program anew
        return;

    for (const auto& launch : std::exchange (launches, {}))
        launch.take();

    constexpr int pauseMs = 200;
    const bool mustWait = ! documents.isEmpty() && findNextDocument() < 0;

    if (mustWait)
        closeMessageLeftOpen();

    // The answer to a question that has just closed is carried out in a moment, and is about the list that is there now.
    if (std::exchange (hasWaited, mustWait) || mustWait)
        return startTimer (pauseMs);

    if (window->isMinimised())
        window->setMinimised (false);

    window->toFront (true);

    for (int next = findNextDocument(); next >= 0 && ! isEnding(); next = findNextDocument())
    {
        const auto document = documents[next];
        documents.remove (next);

        // The message that a render ends with is in the way of the next one. What the user opens waits until he has read it.
        if (! documents.isEmpty() && std::ranges::all_of (documents, OpenedDocument::isToBeRendered))
            startTimer (pauseMs);

        OpenedDocument::open (document);
    }

    if (! documents.isEmpty())
        return startTimer (pauseMs);

    if (const auto messages = std::exchange (messagesLeftOpen, {}); ! messages.isEmpty() && ! isEnding())
        Utilities::showErrorMessageDialog (TzDialogNotification, messages.joinIntoString ("\n\n").trim());
}

//---- End

void KorvaneApp::systemRequestedQuit()    { KvEventHandler::getInstance()->handleEvent (Event::closeMainWindow); }

void KorvaneApp::unhandledException (const std::exception*, const String& file, int line)
{
    juce::Logger::writeToLog ("Unhandled exception in " + file + " in line " + String (line));
}

// A thread may be reading from a drive that no longer answers. The batch list was put by while the user worked, and the next start must
// not wait for ever.
namespace
{
    struct TimeToEnd
    {
        ~TimeToEnd()    { ended.set_value(); }

        std::promise<void> ended;
        std::jthread watch { [hasEnded = ended.get_future()]
        {
            if (hasEnded.wait_for (std::chrono::seconds (40)) != std::future_status::ready)
                std::_Exit (EXIT_FAILURE);
        } };
    };
}

void KorvaneApp::shutdown()
{
    const TimeToEnd limited;
    stopTimer();
    desktop::onSetAside ({});    // nobody would see the message; the log has it
    desktop::onStayingAway ({});

    if (window != nullptr)
    {
        rememberMainWindow (*window);
        window->setVisible (false);
    }

    ProgramStep::runAll (ProgramStep::stopWork);

    if (isEnding() && window != nullptr)
        rescueBatchList();    // a signal or a damaged catalog passes by the question whether to save it

    if (auto* page = KvGuiManager::GetCurrentBrowserUI(); page != nullptr && page->getItemPreview() != nullptr)
        page->getItemPreview()->clearBrowser();

    KvEventHandler::getInstance()->mainWindow = nullptr;
    window.reset();

    if (KvStateManager::getInstance()->savePreferences)
        KvUserPreferences::getInstance()->WritePreferencesToFile();

    ProgramStep::runAll (ProgramStep::saveSettings);
    const bool isReleased = release();
    desktop::SingleInstance::release();    // whoever starts the program now finds everything saved
    launches.clear();
    ApplicationUpdates::restartIfWanted (KvDataModel::getInstance()->getBatchListName());

    if (! isReleased)
        std::_Exit (EXIT_SUCCESS);

    KvLogger::destroyInstance();
}

// Settings take their compositions out of the render engine when they go, and records ask their product line: so both outlive them. False:
// some work that can't be stopped needs them still.
bool KorvaneApp::release()
{
    constexpr int patienceMs = 3000;
    const bool isAlone = ! LeftBehind::isAny (patienceMs);

    if (isAlone)
    {
        KvUserPreferences::DeleteInstance();
        KvGuiManager::deleteInstance();
    }

    ProgramStep::runAll (ProgramStep::releaseItems);

    if (! isAlone || ! forgetRendersLeftBehind())
        return false;

    KvDataModel::getInstance()->releaseItems();
    KvFacadeFactory::deleteInstance();
    LYGlyphCache::DestroyInstance();
    RenderEngineInterface::SessionDeInitialize();

    KvPathsManager::destroyInstance();
    Databasefunc::DestroyInstance();
    juce::ModalComponentManager::deleteInstance();    // a menu that was open
    tooltips.reset();
    juce::LookAndFeel::setDefaultLookAndFeel (nullptr);
    look.reset();
    return true;
}
