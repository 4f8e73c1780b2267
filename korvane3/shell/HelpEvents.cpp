#include <korvane3/data/state/KvSystemInfo.h>
#include <korvane3/frame/InternetCheck.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/shell/KorvaneSplashScreen.h>
#include <korvane3/shell/ProgramVersion.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/web/WebLinks.h>
#include <linkpipe/NAConnection.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/MessageDialog.h>

static void showHelp()
{
    const auto page = Utilities::getCurrentWorkingDirectory().getChildFile ("English.lproj/k3-index.htm");

    if (! desktop::openDocument (page))
        Utilities::showErrorMessageDialog (TzDialogNotification, "No program was found that can show the help.");
}

static void showSkinSelector()
{
    Utilities::showErrorMessageDialog (TzDialogNotification,
                                       "Sorry, the Korvane skin feature is being redesigned and only the default skin is currently "
                                       "available.");
}

//---- Bug reports and requests. The maker's page asks the user; what it can't ask him, the machine's data, goes there if he agrees.

class SystemReport : juce::Thread
{
public:
    explicit SystemReport (const juce::URL& form) : Thread ("System report"), request (form.toString (false))
    {
        request.SetRequestMethod (NARequest::kPost);
        request.SetRequestParameters ("config", KvSystemInfo::getInstance().getSystemInfo());

        for (int i = 0; i < form.getParameterNames().size(); ++i)
            request.SetRequestParameters (form.getParameterNames()[i], form.getParameterValues()[i]);

        startThread();
    }

    ~SystemReport() override    { stopThread (-1); }

private:
    void run() override
    {
        if (NAResponse reply; NAConnection (request, TransferLimit::reply()).ProcessRequest (reply) != 0 && ! threadShouldExit())
            juce::Logger::writeToLog ("The system report didn't reach " + request.GetURL());
    }

    NARequest request;
};

static std::unique_ptr<SystemReport> lastReport;
static const ProgramStep stop { ProgramStep::stopWork, [] { lastReport.reset(); } };

static bool maySendReport()
{
    auto& system = KvSystemInfo::getInstance();
    system.populateSystemInfo();
    return Utilities::showErrorMessageDialog (TzDialogNotification,
                                              "Do you want to send these details of your machine along?\n\n" + system.getSystemInfo(),
                                              Utilities::kButtonsYesNo) == 1;
}

static void openForm (juce::String KvPathsManager::* page, const char* type)
{
    const auto address = KvPathsManager::getInstance()->*page + "?request_type=" + type + "&app=korvane3&build="
                         + juce::URL::addEscapeChars (ProgramVersion::getText(), true) + "&os=";

    if (maySendReport())
        lastReport = std::make_unique<SystemReport> (juce::URL (address));

    if (! desktop::openAddress (address))
        Utilities::showErrorMessageDialog (TzDialogNotification, "No program was found that can show the form.");
}

static const EventActions actions
{
    { Event::showHelp,         showHelp },
    { Event::showAbout,        [] { pauseActivePlayer(); KorvaneSplashScreen().clickShow(); } },
    { Event::showSkinSelector, showSkinSelector },
    { Event::submitBug,        [] { askAgainWhetherOnline ([] { openForm (&KvPathsManager::SubmitBugURL, "bug"); }); } },
    { Event::requestFeature,   [] { askAgainWhetherOnline ([] { openForm (&KvPathsManager::FeatureRequestURL, "feature"); }); } }
};
