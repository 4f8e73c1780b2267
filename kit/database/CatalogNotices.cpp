/*
 * Turns the troubles that statements report into dialogs. The constructor hooks into
 * Databasefunc::onTrouble, which runs on the failing thread; State filters repeats under its
 * mutex, and what passes is posted to the message thread, which shows the text. The hook shares
 * ownership of the state with the object, while posted messages hold it weakly.
 */
#include <kit/database/CatalogNotices.h>
#include <kit/KvEventHandler.h>
#include <kit/database/CatalogFile.h>
#include <kit/database/CatalogDatabase.h>
#include <widgetry/dialogs/DialogTitles.h>
#include <widgetry/dialogs/MessageDialog.h>

// One trouble often fails a whole row of statements, on several threads.
struct CatalogNotices::State
{
    static constexpr juce::uint32 quietMs = 10000;    // after a notice was closed

    std::mutex mutex;
    bool isTelling = false, isDamaged = false;
    juce::uint32 toldAt = 0;

    // A true result claims the dialog: other troubles are dropped until told is called, and then
    // for the quiet time. Told at 50000, a trouble at 55000 is dropped and one at 60000 is shown.
    // Damage passes even while another dialog is open, but just once, and silences everything
    // after it.
    bool mayTell (SqlDbConnection::Trouble trouble)
    {
        const std::scoped_lock lock (mutex);

        if (isDamaged)
            return false;

        if (trouble == SqlDbConnection::damaged)
            return isDamaged = true;

        // toldAt 0 means that nothing was told yet. The unsigned difference stays right when the
        // counter wraps.
        if (isTelling || (toldAt != 0 && juce::Time::getMillisecondCounter() - toldAt < quietMs))
            return false;

        return isTelling = true;
    }

    void told()
    {
        const std::scoped_lock lock (mutex);
        isTelling = false;
        toldAt = juce::Time::getMillisecondCounter();
    }
};

static juce::String textFor (SqlDbConnection::Trouble trouble)
{
    switch (trouble)
    {
        case SqlDbConnection::full:
            return "There is no room left on the drive that holds the catalog. The last change was not saved. Please free some space and "
                   "try again.";
        case SqlDbConnection::locked:
            return "Another program is working on the catalog. The last change was not saved. Please try again in a moment.";
        default:
            return "The catalog can't be written. The last change was not saved. Please see whether you may change the files in "
                    + Databasefunc::getCatalogFile().getParentDirectory().getFullPathName() + ".";
    }
}

CatalogNotices::CatalogNotices() : state (std::make_shared<State>())
{
    Databasefunc::onTrouble = [state = state] (SqlDbConnection::Trouble trouble)
    {
        if (trouble == SqlDbConnection::damaged)
            CatalogFile::noteDamage();

        // Not within the statement that failed: a dialog would run other events there.
        if (state->mayTell (trouble))
            juce::MessageManager::callAsync ([weak = std::weak_ptr (state), trouble]
            {
                // Empty when the notices were destroyed before the message ran.
                const auto stillWanted = weak.lock();

                if (stillWanted == nullptr)
                    return;

                if (trouble == SqlDbConnection::damaged)
                {
                    Utilities::showErrorMessageDialog (TzDialogNotification,
                                                       "Korvane 3 database is corrupt. Kindly re-launch Korvane 3: it then restores your "
                                                       "installed products.");
                    // told isn't called on this branch: isDamaged already blocks further notices.
                    KvEventHandler::getInstance()->handleEvent (Event::shutdownApplication);
                }
                else
                {
                    Utilities::showErrorMessageDialog (TzDialogError, textFor (trouble));
                    stillWanted->told();
                }
            });
    };
}

// Also releases the hook's share of the state, so that messages still waiting find it gone.
CatalogNotices::~CatalogNotices()    { Databasefunc::onTrouble = nullptr; }
