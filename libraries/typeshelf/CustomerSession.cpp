#include <typeshelf/CustomerSession.h>
#include <netfetch/ServiceWorker.h>
#include <typeshelf/ServerMessages.h>
#include <typeshelf/forms/RUiLoginComponent.h>
#include <widgetry/dialogs/DialogStyle.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/ProgressDialog.h>
#include <widgetry/dialogs/StandAside.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <future>

namespace GeneralUtils
{
    using juce::String;
    using Keys = KeyChainAccessor;

    static constexpr const char* ApplicationName = "Korvane3";
    static constexpr const char* ApplicationBuild = "KorvaneInfo";    // what the service calls this installation
    static constexpr const char* LoginDetails = "LoginDetails";       // name=password
    static constexpr const char* RememberInfo = "RememberInfo";       // none: nothing; 1: the details; 2: and sign in at the start

    struct Session : juce::DeletedAtShutdown
    {
        ~Session() override    { instance = nullptr; }

        static inline Session* instance = nullptr;
        std::optional<Customer> customer;
        juce::StringArray messagesShown;
        std::shared_ptr<bool> wantsAutoSignIn;    // none: the user has signed in or out himself
        ServiceWorker worker;
    };

    static Session& session()
    {
        if (Session::instance == nullptr)
            Session::instance = new Session();

        return *Session::instance;
    }

    void endSession()    { delete Session::instance; }

    static juce::ListenerList<AccountListener>& listeners()
    {
        static juce::ListenerList<AccountListener> all;
        return all;
    }

    AccountListener::AccountListener()     { listeners().add (this); }
    AccountListener::~AccountListener()    { listeners().remove (this); }

    const std::optional<Customer>& GetCustomerInstance()    { return session().customer; }

    static void setCustomer (const std::optional<Customer>& customer)
    {
        session().customer = customer;
        listeners().call (&AccountListener::accountChanged);
    }

    Browsing& browsing()
    {
        static Browsing state;
        return state;
    }

    //---- Signing in

    static LoginEntries recall()
    {
        const int choice = Keys::RetrieveInfo (ApplicationName, RememberInfo).getIntValue();

        if (choice != 1 && choice != 2)
            return {};

        const auto details = Keys::RetrieveInfo (ApplicationName, LoginDetails);
        const auto findEnd = [&] (int from) { return details.indexOfChar (juce::jmax (0, from), '='); };
        const int end = juce::jmax (findEnd (0), findEnd (details.indexOfChar ('@')));    // addresses may have it before their host
        const LoginEntries entries { details.substring (0, end), details.substring (end + 1), true, choice == 2 };

        if (entries.email.isNotEmpty() && entries.password.isNotEmpty())
            return entries;

        Keys::ClearAllEntries();
        return {};
    }

    static void remember (const LoginEntries& entries)
    {
        if (entries.rememberMe)
            Keys::AddInfo (ApplicationName, LoginDetails, entries.email + "=" + entries.password);
        else
            Keys::RemoveInfo (ApplicationName, LoginDetails);

        Keys::AddInfo (ApplicationName, RememberInfo, entries.autoConnect ? "2" : entries.rememberMe ? "1" : "");
    }

    static void rememberInstallation (const Customer& customer)
    {
        if (customer.GetKorvaneId().isNotEmpty())
            Keys::AddInfo (ApplicationName, ApplicationBuild, customer.GetKorvaneId());
    }

    static String recallInstallation()    { return Keys::RetrieveInfo (ApplicationName, ApplicationBuild); }

    struct Attempt
    {
        std::optional<Customer> customer;
        int errorCode = 0;
    };

    static Attempt askService (const LoginEntries& entries, const String& installation)
    {
        Attempt attempt;
        attempt.customer = Customer::DoLogin (entries.email, entries.password, attempt.errorCode, installation);

        if (attempt.customer)
            attempt.customer->GetCustomerInfo();

        return attempt;
    }

    // A locked keyring asks the user for its password first, and one that hangs says nothing, maybe for longer than the program lives.
    // So the work takes along copies of all that it needs.
    template <typename Work>
    static auto startWithKeyring (Work work)
    {
        std::packaged_task<decltype (work())()> task (std::move (work));
        auto answer = task.get_future();
        std::thread (std::move (task)).detach();
        return answer;
    }

    // The window lives on meanwhile. Nothing: the program ends.
    template <typename Work>
    static auto askKeyring (Work work)
    {
        auto answer = startWithKeyring (std::move (work));
        const auto hasCome = [&] (int waitMs) { return answer.wait_for (std::chrono::milliseconds (waitMs)) == std::future_status::ready; };

        if (constexpr int usualMs = 1000; hasCome (usualMs))    // or a window would only flash up
            return std::optional (answer.get());

        struct Watch : juce::Timer
        {
            explicit Watch (std::function<void()> toDo) : look (std::move (toDo))    { startTimer (50); }
            void timerCallback() override                                             { look(); }

            const std::function<void()> look;
        };

        const StandAside besideItsDialog;
        ProgressReport report;
        report.change ([] (auto& state)
        {
            state.message = "Waiting for the desktop's keyring";
            state.showMessage = true;
        });
        KvCMDialog dialog ("Sign-In", report);
        dialog.setBounds (Utilities::getXY (DialogStyle::get().progressWidth,
                                            dialog.body.getHeightNeeded() + KvLookAndFeel::titleBarHeight));
        const MenuBarLock lock;
        const Watch watch ([&]
        {
            if (hasCome (0))
                dialog.exitModalState (0);
        });
        dialog.runModalLoop();
        return hasCome (0) ? std::optional (answer.get()) : std::nullopt;
    }

    static void giveUpAutoSignIn()
    {
        session().wantsAutoSignIn.reset();
        session().worker.cancelAll();
    }

    bool SignIn()
    {
        giveUpAutoSignIn();
        const auto known = askKeyring ([] { return std::pair (recall(), recallInstallation()); });

        if (! known)
            return false;

        auto entries = known->first;
        const auto installation = known->second;
        Attempt attempt;

        while (! attempt.customer)
        {
            ServiceWorker worker;
            const auto ask = [&] (const LoginEntries& typed, std::function<void()> done)
            {
                worker.run ([typed, id = installation] { return askService (typed, id); },
                            [&attempt, done] (const Attempt& answer) { attempt = answer; done(); });
            };

            if (! RUiAlertWindowManager::ShowLogInDialog ("Sign-In", "Sign-In to your Tessary Online Account.", entries, ask))
                return false;

            if (attempt.errorCode != 0)
            {
                // These codes stand for: no such host, no connection, no answer.
                const bool isOffline = attempt.errorCode == 6 || attempt.errorCode == 7 || attempt.errorCode == 28;
                showMessage (isOffline ? NetworkProblemMessage : ServerProblem);
                return false;
            }

            if (! attempt.customer)
            {
                showMessage ("Please enter valid login name/password.");
                entries.password.clear();
            }
        }

        askKeyring ([entries, customer = *attempt.customer]
        {
            remember (entries);
            rememberInstallation (customer);
            return true;
        });
        setCustomer (attempt.customer);
        showMessage ("Login successful.", Utilities::kButtonsOK, InfoDialog);
        return true;
    }

    // Without a network, or while the service is out of order, it tries again.
    static std::optional<Customer> askUntilAnswered (const LoginEntries& entries, const String& installation)
    {
        constexpr int pauseMs = 60000, stepMs = 50;
        const auto isGivenUp = [job = juce::ThreadPoolJob::getCurrentThreadPoolJob()] { return job->shouldExit(); };

        while (! isGivenUp())
        {
            if (const auto attempt = askService (entries, installation); attempt.customer || attempt.errorCode == 0)
                return attempt.customer;

            for (int waited = 0; waited < pauseMs && ! isGivenUp(); waited += stepMs)
                juce::Thread::sleep (stepMs);
        }

        return {};
    }

    static void signInAlone (const LoginEntries& entries, const String& installation)
    {
        session().worker.run ([=] { return askUntilAnswered (entries, installation); }, [] (const std::optional<Customer>& customer)
        {
            if (customer)
            {
                startWithKeyring ([customer] { rememberInstallation (*customer); });
                setCustomer (customer);
            }
        });
    }

    void AutoSignIn()
    {
        session().wantsAutoSignIn = std::make_shared<bool>();

        startWithKeyring ([wanted = std::weak_ptr (session().wantsAutoSignIn)]
        {
            if (const auto entries = recall(); entries.autoConnect)
                juce::MessageManager::callAsync ([wanted, entries, installation = recallInstallation()]
                {
                    if (! wanted.expired())
                        signInAlone (entries, installation);
                });
        });
    }

    void SignOutClicked()
    {
        giveUpAutoSignIn();
        setCustomer ({});
    }

    //---- Messages

    void NotifyDependency (const String& list)
    {
        juce::StringArray volumes;

        // "DSGBKV0012", or as this program writes it, "DSGBK012". The volume's version and the texture may follow.
        for (auto& item : juce::StringArray::fromTokens (list, ",", {}))
        {
            const auto code = item.trim().substring (2, 5), volume = item.trim().substring (5);
            const int number = (volume.startsWithIgnoreCase ("V") ? volume.substring (1, 5) : volume.substring (0, 3)).getIntValue();

            if (code.isNotEmpty())
                volumes.add ((code.equalsIgnoreCase ("GBK") ? "Grainbench volume" : code) + " " + String (number));
        }

        showMessage (volumes.isEmpty() ? String (ServerProblem)
                                               : "You need " + volumes.joinIntoString (", ")
                                                   + " installed on your machine to download this font.");
    }

    int showMessage (const String& message, Utilities::ButtonsType buttons, const String& title)
    {
        TzDialog dialog (title);
        dialog.letUserResize();
        return Utilities::showMessageIn (dialog, message, buttons);
    }

    void tellUser (const String& message)
    {
        if (message.isEmpty() || ! session().messagesShown.addIfNotAlreadyThere (message))
            return;

        juce::MessageManager::callAsync ([message]
        {
            if (Session::instance != nullptr && session().messagesShown.contains (message))
                showMessage (message);

            if (Session::instance != nullptr)
                session().messagesShown.removeString (message);
        });
    }
}
