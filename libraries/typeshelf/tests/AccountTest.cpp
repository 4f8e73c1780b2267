/*
 * Exercises signing in, automatic sign-in and signing out through the real dialogs against local
 * test servers, then a few helpers that read the service's replies. A modal dialog blocks its
 * caller, so the answers are queued in a ModalAnswers before the call that opens it, and that
 * object has to outlive the call. Automatic sign-in works in the background, so its result is
 * awaited with until(). The tests share the key chain entries and the list of network cards, which
 * a test that changes it has to put back.
 */
#include "Servers.h"
#include <netfetch/WebService.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Secrets.h>
#include <platform/desktop/System.h>
#include <typeshelf/forms/uncalled/TzSignInContent.h>
#include <widgetry/dialogs/AgreementDialog.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

using juce::String;
using test::ModalAnswers;

using Account = Servers;

// In place of the system's.
static juce::StringArray networkCards { "7" };
// The key chain code asks here which machine it runs on. Tests change networkCards to play another
// machine, and the list lives as long as the program does.
juce::StringArray desktop::machineAddresses()    { return networkCards; }

TEST_F (Account, IsRememberedOnlyAsFarAsTheUserWants)
{
    const String automatic = "Auto Connect when Korvane launches";
    {
        // One SignIn() call uses up all four answers in this order: after the refusal the form
        // comes back, and the second try succeeds in spite of the blanks around the address.
        const ModalAnswers answers ({ signInAs ("ann@example.org", "wrong"), says ("Please enter valid login name/password."),
                                      signInAs (" ann@example.org ", "se=cret&1", automatic), says ("Login successful.") });
        ASSERT_TRUE (GeneralUtils::SignIn());
    }

    // Read before the session ends, to compare with what the automatic sign-in sends later: the
    // same installation must present the same id.
    const auto installation = GeneralUtils::GetCustomerInstance()->GetKorvaneId();
    // Reads the stored entry without KeyChainAccessor. The fragment "cret" has neither the = nor
    // the & of the password, so escaping those signs alone couldn't hide it from this search.
    EXPECT_FALSE (desktop::Secrets::get ("Korvane3", "LoginDetails").contains ("cret"));

    GeneralUtils::endSession();
    EXPECT_FALSE (GeneralUtils::isUserLoggedIn());
    GeneralUtils::AutoSignIn();
    ASSERT_TRUE (until (GeneralUtils::isUserLoggedIn));
    EXPECT_EQ (GeneralUtils::GetCustomerInstance()->GetCustomerInfoObject().lastName, "Lee");
    EXPECT_EQ (servers.community.requests ("login").back().field ("korvaneid"), installation);

    // Both sides have to agree for each request: the password is in the body exactly when the
    // request is a login with the right one. Finding it in another request fails, as does a login
    // without it.
    for (auto& request : servers.requests())
        EXPECT_EQ (request.body.find ("cret") != std::string::npos,
                   request.field ("actionrequest") == "login" && request.field ("password") != "wrong");

    GeneralUtils::SignOutClicked();
    const ModalAnswers answers ({ [&] (juce::Component& dialog)
    {
        auto& password = named<juce::TextEditor> (dialog, "pwdcontents");
        EXPECT_EQ (password.getText(), "se=cret&1");
        EXPECT_EQ (dialog.createKeyboardFocusTraverser()->getDefaultComponent (&dialog), &password);    // with an address there already
        EXPECT_FALSE (named<juce::Button> (dialog, "Remember Me").isEnabled());
        // "Remember Me" is disabled while automatic sign-in is ticked. The synchronous
        // notification runs the listeners at once, so the box can be used by the line after this.
        named<juce::Button> (dialog, automatic).setToggleState (false, juce::sendNotificationSync);
        signInAs ("ann@example.org", "se=cret&1", "Remember Me") (dialog);
    }, says ("Login successful.") });
    ASSERT_TRUE (GeneralUtils::SignIn());
    // The sign-in before this asked only for "Remember Me", so what the automatic one had stored
    // must be gone as well.
    EXPECT_FALSE (KeyChainAccessor::CheckForExistence ("Korvane3", "LoginDetails"));
    EXPECT_FALSE (KeyChainAccessor::CheckForExistence ("Korvane3", "RememberInfo"));    // desktops without a keyring would ask for one
}

TEST_F (Account, IsRememberedWhateverSignsItsAddressHas)
{
    const String address = "ann=films@example.org";
    servers.community.addAccount ({ address, "se=cret", "Ann", "Lee" });
    const ModalAnswers answers ({ signInAs (address, "se=cret", "Auto Connect when Korvane launches"), says ("Login successful.") });
    ASSERT_TRUE (GeneralUtils::SignIn());

    GeneralUtils::endSession();
    GeneralUtils::AutoSignIn();
    EXPECT_TRUE (until (GeneralUtils::isUserLoggedIn));
}

// Windows' heads show it, at each painting.
TEST_F (Account, TakesNoNameWithoutEnd)
{
    servers.community.addAccount ({ "eve@example.org", "secret", String::repeatedString ("Eve", 2000), "Lee" });
    const ModalAnswers answers ({ signInAs ("eve@example.org", "secret"), says ("Login successful.") });
    ASSERT_TRUE (GeneralUtils::SignIn());
    const auto name = GeneralUtils::GetCustomerInstance()->GetCustomerInfoObject().firstName;
    // The 6000 letters sent are cut to lettersOfName. The comparison works only while that is a
    // multiple of three, since otherwise part of an "Eve" would be left at the end.
    EXPECT_EQ (name, String::repeatedString ("Eve", WebService::lettersOfName / 3));
}

TEST_F (Account, IsRememberedInTheDockAndWithoutIt)
{
    const auto recall = [] { return KeyChainAccessor::RetrieveInfo ("Korvane3", "LoginDetails"); };
    KeyChainAccessor::AddInfo ("Korvane3", "LoginDetails", "ann=se=cret");
    // The entry was written with card "7" alone. It stays readable while "7" is among the cards,
    // whatever its place in the list, and reads as empty once "7" is gone.
    networkCards = { "9", "7" };
    EXPECT_EQ (recall(), "ann=se=cret");
    networkCards = { "9" };
    EXPECT_EQ (recall(), "");    // another machine
    // Later tests in this process read the same list.
    networkCards = { "7" };
}

TEST_F (Account, NothingButTheServicesAnswerSignsIn)
{
    // Just two answers are queued, so SignIn() has to return after the message and not show the
    // form again, as it does after a wrong password.
    const auto expectFailure = [] (const String& message)
    {
        const ModalAnswers answers ({ signInAs ("ann@example.org"), says (message) });
        EXPECT_FALSE (GeneralUtils::SignIn());
        EXPECT_FALSE (GeneralUtils::isUserLoggedIn());
    };

    servers.setFault ("/", { .holdAt = 0 });    // the window answers while the server doesn't
    {
        const ModalAnswers answers ({ [&] (juce::Component& dialog)
        {
            signInAs ("ann@example.org") (dialog);
            // Cancel is pressed only once the server has the request, so that the click comes
            // while the reply is outstanding and not before anything was sent.
            EXPECT_TRUE (until ([&] { return ! servers.requests().empty(); }));
            ModalAnswers::click ("Cancel") (dialog);
        } });
        EXPECT_FALSE (GeneralUtils::SignIn());
    }

    servers.setFault ("/", { .status = 500 });
    expectFailure ("There was a problem retrieving data from the Tessary server. Please try again later.");

    // Without the fault, the failure that follows can come only from the content of the reply.
    servers.setFault ("/", {});
    servers.serve ("/KorvaneWebService/Secure/", "<xDoc >" + juce::String::repeatedString ("<error ", 300000).toStdString() + "</xDoc>");
    expectFailure ("There was a problem retrieving data from the Tessary server. Please try again later.");    // at once

    // No reply comes from this port at all, so the message speaks of the connection and not of the
    // server's data. The object keeps the port reserved until the test ends.
    const standin::ReservedPort deaf;
    installation::webServiceHost.set ("127.0.0.1:" + String (deaf.number));
    expectFailure ("Your machine is not connected to internet. Please check your connection and retry.");
}

TEST_F (Account, AKeyringThatSaysNothingKeepsNoProgramFromEnding)
{
    const auto file = test::temporaryFolder().getChildFile ("bus");
    sockaddr_un address { AF_UNIX, {} };
    // sun_path is a short array, and a longer path would be cut off. The bus address set further
    // down would then name another file than the socket's.
    file.getFullPathName().copyToUTF8 (address.sun_path, sizeof (address.sun_path));
    const int silent = socket (AF_UNIX, SOCK_STREAM, 0);
    ASSERT_EQ (bind (silent, reinterpret_cast<const sockaddr*> (&address), sizeof (address)), 0);
    // Nobody accepts, yet the system completes connections up to the backlog. A client therefore
    // connects and then waits for a greeting that doesn't come.
    ASSERT_EQ (listen (silent, 9), 0);

    // Copied into a String, because setenv may invalidate what getenv points to.
    const String before = std::getenv ("DBUS_SESSION_BUS_ADDRESS");
    setenv ("DBUS_SESSION_BUS_ADDRESS", ("unix:path=" + file.getFullPathName()).toRawUTF8(), 1);
    GeneralUtils::AutoSignIn();
    // Gives the background sign-in time to get stuck at the silent bus, so that endSession() is
    // measured while something waits there.
    juce::Thread::sleep (200);
    const auto start = juce::Time::getMillisecondCounter();
    GeneralUtils::endSession();
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 2000u);

    setenv ("DBUS_SESSION_BUS_ADDRESS", before.toRawUTF8(), 1);
    close (silent);    // whoever waits there goes on
}

TEST_F (Account, TheFormsForPurchasesKeepOnlyWhatMakesSense)
{
    TzSignInContent form;
    auto& email = named<juce::TextEditor> (form, "emailcontents");

    // Calling the handler stands for pressing Return: a full address stays, while "ann" is no
    // address and the field is emptied.
    for (const String typed : { "ann@example.org", "ann" })
    {
        email.setText (typed);
        email.onReturnKey();
        EXPECT_EQ (email.getText(), typed == "ann" ? "" : typed);
    }

    for (const String answer : { "I Agree", "Cancel" })
    {
        const ModalAnswers answers ({ [&] (juce::Component& dialog)
        {
            test::picture (dialog, "terms-of-content");
            // triggerClick() only posts the click, so the dialog is closed after this function has
            // returned.
            named<KvImageButton> (dialog, answer).triggerClick();
        } });
        EXPECT_EQ (RUiAlertWindowManager::ShowTermsOfContent ("Terms", RUiAlertWindowManager::TermsOccasion::downloading, "Be kind."),
                   answer == "I Agree");
    }
}

TEST (WebService, WritesNotEachAmpersandAsItShould)
{
    // Known entities are decoded: &amp; gives &, &#65; gives A and &lt; gives <. Lone ampersands,
    // &nbsp;, &#D; and &#0; stay as written, and CDATA is taken literally, so the end of the text
    // reads as a lone & followed by &amp;&.
    const auto document = WebService::Reply { .text = "<xDoc a='?id=1&c=2'>Rock & Roll &amp; &#65;&lt; &nbsp; &#D; &#0; &<![CDATA[&amp;&]]></xDoc>" }.parse();
    ASSERT_NE (document, nullptr);
    EXPECT_EQ (document->getStringAttribute ("a"), "?id=1&c=2");
    EXPECT_EQ (document->getAllSubText(), "Rock & Roll & A< &nbsp; &#D; &#0; &&amp;&");
    EXPECT_EQ (WebService::element ("<n>Ann&#39;s &quot;Caf&#233;&quot; & <![CDATA[R&B]]></n>", "n"), String::fromUTF8 ("Ann's \"Caf\xc3\xa9\" & R&B"));
}

// The service may put its document into a page.
TEST (WebService, DoesNotAnswerByTheGateOfAHotel)
{
    // All four come with status 200, so the text decides. An empty reply counts as an answer, and
    // so does a page with an xDoc in it; a page that merely contains the word "success" doesn't.
    const std::pair<const char*, bool> replies[]
    {
        { "<xDoc productid=\"F\"></xDoc>", true }, { "", true }, { "<!DOCTYPE html><html><xDoc a=\"\"></xDoc></html>", true },
        { "<!DOCTYPE html><html>Please accept our terms: success lies behind this gate.</html>", false }
    };

    for (auto [text, isAnswer] : replies)
        EXPECT_EQ ((WebService::Reply { .status = 200, .text = text }.hasArrived()), isAnswer) << text;
}
