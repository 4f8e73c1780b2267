/*
 * Checks how paths stored under an earlier home or documents folder are led to the present ones,
 * first as single strings, then inside XML settings. A PlacesOfUser holds the home and documents
 * of one moment, and follow() translates from these to the places of now. The test creates folders
 * in the real documents folder and for a while rewrites the desktop's own list of folders, so its
 * steps depend on their order.
 */
#include <platform/desktop/Folders.h>
#include <platform/desktop/PlacesOfUser.h>
#include <testkit/TestKit.h>

using desktop::PlacesOfUser;
using juce::String;

TEST (PlacesOfUser, StoredPathsLeadToWhereTheyAreNow)
{
    const auto present = PlacesOfUser::now();
    const auto here = [&] (const char* path) { return present.home + path; };
    ASSERT_TRUE (juce::File (present.documents).getChildFile ("Client").createDirectory());

    // Each case holds the places of then, the stored path and the expected result. Documents go
    // before home, but only for what exists in the new folder: Client was created above and is
    // followed, Archive stays or falls back to the home rule. A home matches whole folder names
    // only, so annabel isn't anna, and an empty one or the root matches nothing.
    struct { PlacesOfUser then; String path, now; } cases[]
    {
        // Whatever has come along by now
        { { "/old/anna", "" }, "/old/anna/Videos/Jobs", here ("/Videos/Jobs") }, { { "/old/anna", "" }, "/old/anna", present.home },
        { { "/old/anna", "" }, "/old/annabel/Videos", "/old/annabel/Videos" }, { { "", "" }, "/old/anna/Videos", "/old/anna/Videos" },
        { { "/", "" }, "/media/disk", "/media/disk" },

        // Documents that have got another folder. What he has left in the old one stays there.
        { { present.home, "/disk/Papers" }, "/disk/Papers", present.documents },
        { { present.home, "/disk/Papers" }, "/disk/Papers/Client", present.documents + "/Client" },
        { { present.home, "/disk/Papers" }, "/disk/Papers/Archive", "/disk/Papers/Archive" },
        { { "/old/anna", "/old/anna/Papers" }, "/old/anna/Papers", present.documents },
        { { "/old/anna", "/old/anna/Papers" }, "/old/anna/Papers/Archive", here ("/Papers/Archive") }
    };

    for (const auto& c : cases)
        EXPECT_EQ (c.then.follow (c.path), c.now) << c.path;

    // A film would go to the folder that he has given up, until their drive is back. Its place isn't always empty.
    const auto ofDesktop = juce::File (present.home).getChildFile (".config/user-dirs.dirs");
    ASSERT_TRUE (ofDesktop.create().wasOk() && ofDesktop.replaceWithText ("XDG_DOCUMENTS_DIR=\"/usr/Papers\"\n"));
    EXPECT_EQ ((PlacesOfUser { present.home, "/usr/Papers" }.follow ("/usr/Papers/Client")), "/usr/Papers/Client");
    // The snapshot was taken before the list changed, so it now stands for the old places.
    EXPECT_EQ (present.follow (present.documents + "/Client"), "/usr/Papers/Client");
    EXPECT_EQ (desktop::Folders::results(), juce::File ("/usr/Papers"));
    EXPECT_EQ (PlacesOfUser::now().documents, "/usr/Papers");    // what he chooses in the old ones now means these for good
    // Without the list the documents are those of the start again, which the wedding folder below
    // relies on.
    ofDesktop.deleteFile();
    EXPECT_EQ (desktop::Folders::results(), juce::File (present.documents));

    juce::XmlElement document ("settings");
    document.setAttribute ("recent", "/old/anna/a,/media/b,/old/anna/c");
    document.createNewChildElement ("name")->addTextElement ("/old/anna/d");
    // The old home has to be noted first, as follow() learns from the document itself where its
    // paths come from. Each path between commas is followed on its own, and /media/b stays.
    PlacesOfUser::noteHomeIn (document, "/old/anna");
    PlacesOfUser::follow (document);
    EXPECT_EQ (document.getStringAttribute ("recent"), here ("/a,/media/b,") + here ("/c"));

    juce::XmlElement ofPapers ("settings");
    const juce::File wedding (present.documents + "/Meier, Wedding");
    // The name contains a comma, so the value has to be followed as a whole: cut in two, neither
    // part would be found in the new folder.
    ASSERT_TRUE (wedding.createDirectory());
    ofPapers.setAttribute ("documents", "/disk/Papers");
    ofPapers.setAttribute ("folder", "/disk/Papers/Meier, Wedding");
    PlacesOfUser::follow (ofPapers);
    EXPECT_EQ (ofPapers.getStringAttribute ("folder"), wedding.getFullPathName());
    EXPECT_EQ (document.getChildElementAllSubText ("name", {}), here ("/d"));
}
