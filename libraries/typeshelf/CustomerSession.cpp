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
    static constexpr const char* RememberInfo = "RememberInfo";       // 0: nothing; 1: the details; 2: and sign in at the start

    struct Session : juce::DeletedAtShutdown
    {
        ~Session() override    { instance = nullptr; }

        static inline Session* instance = nullptr;
        std::optional<Customer> customer;
        juce::StringArray messagesShown;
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
        const LoginEntries entries { details.upToFirstOccurrenceOf ("=", false, false), details.fromFirstOccurrenceOf ("=", false, false),
                                     true, choice == 2 };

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

        Keys::AddInfo (ApplicationName, RememberInfo, entries.autoConnect ? "2" : entries.rememberMe ? "1" : "0");
    }

    static void rememberInstallation (const Customer& customer)
    {
        if (customer.GetKorvaneId().isNotEmpty())
            Keys::AddInfo (ApplicationName, ApplicationBuild, customer.GetKorvaneId());
    }

    struct Attempt
    {
        std::optional<Customer> customer;
        int errorCode = 0;
    };

    static Attempt askService (const LoginEntries& entries)
    {
        Attempt attempt;
        attempt.customer = Customer::DoLogin (entries.email, entries.password, attempt.errorCode,
                                              Keys::RetrieveInfo (ApplicationName, ApplicationBuild));

        if (attempt.customer)
            attempt.customer->GetCustomerInfo();

        return attempt;
    }

    // A locked keyring asks the user for its password first, and one that hangs says nothing for a while. The window lives on.
    template <typename Work>
    static auto askKeyring (Work work)
    {
        constexpr std::chrono::milliseconds usual { 300 };
        auto answer = std::async (std::launch::async, std::move (work));

        if (answer.wait_for (usual) == std::future_status::ready)
            return answer.get();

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
            if (answer.wait_for (std::chrono::seconds (0)) == std::future_status::ready)
                dialog.exitModalState (0);
        });
        dialog.runModalLoop();
        return answer.get();
    }

    bool SignIn()
    {
        session().worker.cancelAll();
        auto entries = askKeyring (recall);
        Attempt attempt;

        while (! attempt.customer)
        {
            ServiceWorker worker;
            const auto ask = [&] (const LoginEntries& typed, std::function<void()> done)
            {
                worker.run ([typed] { return askService (typed); }, [&attempt, done] (const Attempt& answer) { attempt = answer; done(); });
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

        askKeyring ([&]
        {
            remember (entries);
            rememberInstallation (*attempt.customer);
        });
        setCustomer (attempt.customer);
        showMessage ("Login successful.", Utilities::kButtonsOK, InfoDialog);
        return true;
    }

    void AutoSignIn()
    {
        session().worker.run ([]
        {
            const auto entries = recall();
            return entries.autoConnect ? askService (entries).customer : std::nullopt;
        },
        [] (const std::optional<Customer>& customer)
        {
            if (customer)
            {
                rememberInstallation (*customer);
                setCustomer (customer);
            }
        });
    }

    void SignOutClicked()
    {
        session().worker.cancelAll();
        setCustomer ({});
    }

    //---- Messages

    void NotifyDependency (const String& list)
    {
        juce::StringArray volumes;

        for (auto& item : juce::StringArray::fromTokens (list, ",", {}))    // "DSGBKV0012", or as this program writes it, "DSGBK012"
        {
            const auto code = item.trim().substring (2, 5);
            const int number = item.trim().substring (5).retainCharacters ("0123456789").getIntValue();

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
