#include <linkpipe/Linkpipe.h>
#include <linkpipe/Transfer.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/SamePeople.h>
#include <platform/UnfinishedFile.h>
#include <toolkit/ForeignName.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

using juce::File;
using juce::int64;
using juce::String;

NAURLDownload::NAURLDownload (const String& address, bool synchronous, TransferLimit most)
    : url (address), isSynchronous (synchronous), limit (most)
{
}

NAURLDownload::~NAURLDownload()
{
    PauseDownload();
    waitForTransfer();
}

void NAURLDownload::SetDownloadDestination (const String& newFolder, const String& newName, bool overwrite, bool callbackRequired)
{
    if (newFolder.isNotEmpty() && newName.isNotEmpty())
    {
        folder = newFolder;
        fileName = newName;
    }

    shouldOverwrite = overwrite;
    needsCallback = callbackRequired;
}

void NAURLDownload::SetAdditionalData (const String& name, int newIndex, float newRatings)
{
    actualFileName = name;
    index = newIndex;
    ratings = newRatings;
}

File NAURLDownload::besideFile (const String& ending) const
{
    constexpr int longestName = 255;    // in bytes, on most drives
    const auto full = fileName + ending;
    const bool isTooLong = ending.isNotEmpty() && full.getNumBytesAsUTF8() > longestName;
    return folder.startsWithChar ('/') ? ForeignName (isTooLong ? String::toHexString (fileName.hashCode64()) + ending : full).in (folder)
                                       : File();
}

void NAURLDownload::StartDownload()    { start (false); }

void NAURLDownload::ResumeDownload()
{
    PauseDownload();
    waitForTransfer();

    if (findPart())
        start (true);
}

bool NAURLDownload::findPart()
{
    choosePart();
    return GetPartialFile().existsAsFile();
}

void NAURLDownload::CancelDownload()
{
    isCancelled = true;
    PauseDownload();
    const std::scoped_lock stopped (transferring);
    choosePart();
    removePartialFile();
}

static bool isColleagues (const File& file)
{
    const desktop::FileMode there (file);
    return there.isFile() && ! there.isOfUser();
}

static constexpr auto markOfPart = "user.korvane.part";

static bool isBegunByUser (const File& part)
{
    const desktop::FileMode there (part);
    return there.isFile() && there.isOfUser() && lgetxattr (part.getFullPathName().toRawUTF8(), markOfPart, nullptr, 0) >= 0;
}

// Several people can be fetching the same into a folder that they share. He goes on with his own, though a colleague may have ended since.
void NAURLDownload::choosePart()
{
    constexpr int most = 1000;

    for (const int number : { numberOfPart.load(), 1, 2, 3 })
        if (isBegunByUser (besideFile (endingOfPart (number))))
        {
            numberOfPart = number;
            return;
        }

    while (isColleagues (GetPartialFile()))    // all names that can be foreseen may be taken
        numberOfPart = numberOfPart < most ? numberOfPart + 1 : most + juce::Random::getSystemRandom().nextInt (1 << 30);
}

void NAURLDownload::removePartialFile()
{
    if (isColleagues (GetPartialFile()))    // this one never began
        return;

    GetPartialFile().deleteFile();
    getVersionFile().deleteFile();
}

void NAURLDownload::waitForTransfer()
{
    std::unique_lock locked (threadLock);
    auto running = std::move (thread);
    locked.unlock();

    if (running.get_id() == std::this_thread::get_id())
        running.detach();
    else if (running.joinable())
        running.join();
}

bool NAURLDownload::stopsWithin (int ms)
{
    PauseDownload();

    for (const auto began = juce::Time::getMillisecondCounter(); isRunning(); juce::Thread::sleep (1))
        if (juce::Time::getMillisecondCounter() - began > juce::uint32 (ms))
            return false;

    return true;
}

void NAURLDownload::start (bool resume)
{
    PauseDownload();
    waitForTransfer();
    shouldStop = false;
    isComplete = false;
    error = keNoError;

    if (isSynchronous)
        return DoDownload (resume);

    const std::scoped_lock locked (threadLock);
    isUnderWay = true;

    thread = std::thread ([this, resume, ended = onEnded]
    {
        DoDownload (resume);
        isUnderWay = false;

        if (ended != nullptr)
            ended (*this);
    });
}

void NAURLDownload::setProgress (double fraction)
{
    progress = fraction;

    if (progressVariable != nullptr)
        *progressVariable = fraction;
}

namespace
{
    struct OpenFile
    {
        explicit OpenFile (int opened = -1) : handle (opened) {}
        OpenFile (OpenFile&& other) : handle (std::exchange (other.handle, -1)) {}

        // A program that is just being started would keep the lock for a moment.
        ~OpenFile()
        {
            if (! isOpen())
                return;

            flock (handle, LOCK_UN);
            withinReach().close (handle);
        }

        OpenFile& operator= (OpenFile&& other)
        {
            std::swap (handle, other.handle);
            return *this;
        }

        bool isOpen() const    { return handle >= 0; }

        int handle;
    };
}

// In a folder that others can write to, links and pipes may wait under a name that can be foreseen. They are replaced. A folder gets another
// name, as it may hold something.
static OpenFile openPlainFile (const File& file, mode_t mode = 0666)
{
    const auto isPlain = [] (const struct stat& status) { return S_ISREG (status.st_mode) && status.st_nlink <= 1; };
    struct stat status {};

    if (lstat (file.getFullPathName().toRawUTF8(), &status) == 0 && ! isPlain (status))
        S_ISDIR (status.st_mode) ? desktop::inPlace::rename (file, file.getNonexistentSibling()) : desktop::inPlace::remove (file);

    const int handle = desktop::inPlace::open (file, O_RDWR | O_CREAT | O_APPEND | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC, mode);

    if (handle >= 0 && fstat (handle, &status) == 0 && isPlain (status))
        return OpenFile (handle);

    if (handle >= 0)
        close (handle);

    return OpenFile();
}

static bool canOthersWriteBeside (const File& file)
{
    const int folder = desktop::inPlace::openFolderOf (file);
    struct stat status {};
    const bool can = folder >= 0 && fstat (folder, &status) == 0 && desktop::canOthers (desktop::Access::writing, folder, status);

    if (folder >= 0)
        close (folder);

    return can;
}

// Where others can write, they can give the name of a paused download to a private file of the user's: that would be completed, and be for
// everybody in the end. So a part has a mark, on drives that know any. Into one of theirs nothing comes, as they could read it.
static OpenFile openPart (const File& file)
{
    // Whoever can read it, if only for a moment, could hold a lock on it, and then it would never be fetched to its end.
    constexpr mode_t forUserAlone = 0600;

    const auto isMarked = [&] (int handle)
    {
        struct stat status {};
        return fgetxattr (handle, markOfPart, nullptr, 0) >= 0 || errno == ENOTSUP
            || (((fstat (handle, &status) == 0 && status.st_size == 0) || ! canOthersWriteBeside (file))
                 && (fsetxattr (handle, markOfPart, "", 0, 0) == 0 || errno == ENOTSUP));
    };

    auto part = openPlainFile (file, forUserAlone);

    if (part.isOpen() && ! isMarked (part.handle) && desktop::inPlace::rename (file, file.getNonexistentSibling(), RENAME_NOREPLACE))
        part = openPlainFile (file, forUserAlone);

    if (! part.isOpen() || ! desktop::isOfUser (part.handle) || ! isMarked (part.handle))
        return OpenFile();

    fchmod (part.handle, forUserAlone);    // one from an earlier version
    return part;
}

static int64 sizeOf (int file)
{
    struct stat status {};
    return fstat (file, &status) == 0 ? status.st_size : 0;
}

// Servers that the desktop's file manager has opened write on behind the old end, and zeros before it, unless the file is opened anew.
static bool makeEmpty (int handle)
{
    if (ftruncate (handle, 0) != 0)
        return false;

    if (const int again = open (desktop::inPlace::behindHandle (handle).getFullPathName().toRawUTF8(), O_RDWR | O_APPEND | O_CLOEXEC);
        again >= 0)
    {
        dup3 (again, handle, O_CLOEXEC);
        close (again);
        flock (handle, LOCK_EX | LOCK_NB);
    }

    return true;
}

// Of the note beside the part. A colleague's says nothing: he may have kept his to himself, and the file would be closed to everybody else.
static std::optional<mode_t> usualModeBeside (const File& note)
{
    if (const desktop::FileMode usual (note); usual.isFile() && usual.isOfUser())
        return usual.get();

    const auto trial = note.getNonexistentSibling();
    openPlainFile (trial);
    const desktop::FileMode usual (trial);
    const bool isMade = usual.isFile() && usual.isOfUser() && desktop::inPlace::remove (trial);
    return isMade ? std::optional (usual.get()) : std::nullopt;
}

void NAURLDownload::DoDownload (bool resume)
{
    const std::scoped_lock locked (transferring);

    if (isCancelled)
        return;

    choosePart();
    const auto part = openPart (GetPartialFile());
    auto outcome = Outcome::failed;

    // Another address may end in the same name.
    if (part.isOpen() && url.isNotEmpty() && (flock (part.handle, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK))
    {
        outcome = transfer (part.handle, resume ? sizeOf (part.handle) : 0, resume || ! shouldOverwrite);

        for (bool isAnew = false; outcome == Outcome::pieceArrived || (outcome == Outcome::startAnew && ! std::exchange (isAnew, true));)
            outcome = outcome == Outcome::pieceArrived ? transfer (part.handle, sizeOf (part.handle), true) : transfer (part.handle, 0, false);
    }

    if (outcome == Outcome::stopped || isCancelled)
        return;

    if (const auto usual = outcome == Outcome::complete ? usualModeBeside (getVersionFile()) : std::nullopt)
        fchmod (part.handle, *usual);

    if (outcome == Outcome::complete && takeName())
    {
        fremovexattr (part.handle, markOfPart);    // without a name it is tried again
        getVersionFile().deleteFile();
        size = downloaded.load();
        isComplete = true;
        setProgress (1);
    }
    else
    {
        error = outcome == Outcome::noAnswer ? keInternetDown : keFailed;
    }
}

bool NAURLDownload::takeName()
{
    const auto part = GetPartialFile(), wanted = GetFile();

    if (isSynchronous)
        arrived = wanted;
    else if (giveName != nullptr)
        arrived = giveName (part, wanted);
    else
        arrived = desktop::inPlace::rename (part, wanted) ? wanted : File();

    return arrived != File();
}

// A weak tag doesn't vouch for the bytes.
static String versionOfReply (const Transfer& exchange)
{
    const auto tag = exchange.getHeader ("ETag");
    return tag.startsWithChar ('"') ? tag : exchange.getHeader ("Last-Modified");
}

static String readVersion (const File& file)
{
    std::array<char, 1000> text;
    const auto in = openPlainFile (file);
    const auto size = in.isOpen() ? withinReach().readAt (in.handle, text.data(), text.size(), 0) : 0;
    return String::fromUTF8 (text.data(), int (std::max<ssize_t> (0, size)));
}

static void writeVersion (const File& file, const String& version)
{
    if (const auto out = openPlainFile (file); out.isOpen() && makeEmpty (out.handle))
        desktop::UnfinishedFile::writeAll (out.handle, version.toRawUTF8(), version.getNumBytesAsUTF8());
}

NAURLDownload::Outcome NAURLDownload::transfer (int part, int64 offset, bool append)
{
    // What has arrived before stays until there is something better.
    const bool hasEarlierBytes = sizeOf (part) > 0;
    const auto makeRoom = [&] { return append || ! hasEarlierBytes || makeEmpty (part); };

    // A short reply of less than half is an excuse in place of the file. Longer ones count whatever was told: an earlier reply may have
    // been wrong, or of another edition.
    constexpr int64 longestExcuse = 1 << 16;
    const int64 leastSize = juce::jmin (size / 2, longestExcuse);
    const int64 promised = juce::jmax (size.load(), announced);    // a reply may name half of it
    const bool wasUnknown = promised <= 0;

    const auto left = isSynchronous ? TransferLimit::leftByFew : TransferLimit::usuallyLeft;    // updates come so
    const auto fitted = [=, this] (TransferLimit wanted) { return wanted.fittingOnDriveOf (GetPartialFile(), left); };

    Transfer exchange (url, fitted ({ limit.bytes - offset, limit.seconds }));
    exchange.set (CURLOPT_FOLLOWLOCATION, 1L);
    exchange.set (CURLOPT_FAILONERROR, 1L);
    exchange.set (CURLOPT_RESUME_FROM_LARGE, curl_off_t (offset));
    const auto version = offset > 0 ? readVersion (getVersionFile()) : String();

    if (version.isNotEmpty())
        exchange.addHeader ("If-Range: " + version);

    if (isPacked)
        exchange.set (CURLOPT_ACCEPT_ENCODING, "");    // unpacks all that it knows

    const auto isToUnpack = [&] { return exchange.isPacked() && ! GetFile().hasFileExtension ("gz;tgz;svgz"); };    // which are to be so

    const double started = juce::Time::getMillisecondCounterHiRes();
    double lastArrival = started;
    bool isOtherFile = false, hasLostPatience = false;
    downloaded = offset;
    constexpr int64 piece = 16 << 20;
    int64 lookedAt = offset, noticed = offset;

    const auto take = [&] (std::string_view bytes)
    {
        if (downloaded == offset)
        {
            const int64 length = exchange.getContentLength();

            // For servers that name no version or ignore the question, all that tells is the size.
            const int64 told = exchange.getWholeSize(), whole = told != 0 ? juce::jmax<int64> (0, told) : length >= 0 ? offset + length : 0;
            isOtherFile = offset > 0 && (version.isNotEmpty() ? version != versionOfReply (exchange) : size > 0 && whole > 0 && size != whole);

            const bool isPage = length != size && Linkpipe::isWebPage (bytes) && ! GetFile().hasFileExtension ("html;htm");
            const bool isShort = length >= 0 ? length < leastSize : exchange.isOver && int64 (bytes.size()) < leastSize;
            const bool isExcuse = offset == 0 && (isPage || isShort || exchange.isPieceOfMore());

            if (! isPacked && isToUnpack())
                isPacked = isOtherFile = true;

            if (isOtherFile || isExcuse)
                return false;

            if (offset == 0 && ! makeRoom())
                return false;

            if (offset == 0)    // what a colleague has left there may be his to write. Then a part is known by its size alone
                writeVersion (getVersionFile(), versionOfReply (exchange));

            if (whole > 0)
                size = whole;
        }

        if (! desktop::UnfinishedFile::writeAll (part, bytes.data(), bytes.size()))
            return false;

        downloaded += int64 (bytes.size());

        if (downloaded - lookedAt > piece)    // others, which come at the same time, had been promised the same room
        {
            lookedAt = downloaded;
            const auto rest = exchange.getContentLength() >= 0 ? size - downloaded : 2 * piece;

            if (rest > fitted (TransferLimit::upTo (rest)).bytes)
                return false;
        }

        // A byte now and then is as good as none.
        if (const double now = juce::Time::getMillisecondCounterHiRes();
            double (downloaded - noticed) * 1000 >= Transfer::leastPerSecond * (now - lastArrival))
        {
            lastArrival = now;
            noticed = downloaded;
            error = keNoError;
        }

        if (size > 0)
            setProgress (juce::jmin (0.999, double (downloaded) / double (size)));

        if (const double left = (lastArrival - started) / 1000 * double (size - downloaded) / double (downloaded - offset); left > 0.1)
            secondsLeft = left;

        return true;
    };

    const auto result = exchange.perform (take, [&]
    {
        const double silence = juce::Time::getMillisecondCounterHiRes() - lastArrival;
        hasLostPatience = patience > 0 && silence > 1000.0 * patience;

        if (silence > 60000)
            error = keInternetDown;

        return shouldStop || isCancelled || hasLostPatience || (isSynchronous && juce::Thread::currentThreadShouldExit());
    });

    const int status = exchange.getStatus();

    if (result == CURLE_FILESIZE_EXCEEDED)    // whoever asked can tell that there is no room for it
        size = offset + exchange.getHeader ("Content-Length").getLargeIntValue();

    if (result == CURLE_ABORTED_BY_CALLBACK)
        return hasLostPatience ? Outcome::noAnswer : Outcome::stopped;

    if (offset > 0 && status == 416)    // nothing is left to fetch, or the file has become shorter
        return exchange.getWholeSize() == offset && promised <= offset ? Outcome::complete : Outcome::startAnew;

    if (isOtherFile || (offset > 0 && (status == 200 || result == CURLE_RANGE_ERROR || isToUnpack())))
        return Outcome::startAnew;

    if (result != CURLE_OK)
        return status == 0 && result != CURLE_UNSUPPORTED_PROTOCOL && result != CURLE_URL_MALFORMAT ? Outcome::noAnswer : Outcome::failed;

    const auto looksOdd = [this] { return looksWhole != nullptr && ! looksWhole (GetPartialFile()); };

    if (offset > 0 && downloaded == offset && offset == promised && ! looksOdd())    // some servers say only so that nothing is left
        return Outcome::complete;

    if (constexpr int partial = 206; offset > 0 && (status != partial || downloaded == offset))    // a script may have failed at its first byte
        return Outcome::failed;

    // Some servers answer so much at a time. Where they don't tell how much there is, they do so once nothing is left.
    if (const auto whole = exchange.getWholeSize(); offset > 0 && (whole < 0 || downloaded < whole))
        return Outcome::pieceArrived;

    // The scripts of some shops give up in the middle, and end their reply as they should. Others have half a file themselves.
    const bool isEmpty = downloaded == 0;
    const bool isVague = exchange.getContentLength() < 0 || wasUnknown || downloaded < promised;
    const bool isOdd = isVague && looksOdd();
    const bool isCutShort = (isEmpty || isOdd || ! exchange.tellsItsEnd()) && downloaded < juce::jmax (promised, size.load());

    const bool isExcuse = ! isCutShort && (downloaded < leastSize || (isOdd && wasUnknown));

    if (isExcuse && ! makeEmpty (part))    // nothing may be added to it later
        removePartialFile();

    return status / 100 == 2 && ! isCutShort && ! isExcuse && (! isEmpty || makeRoom()) && withinReach().sync (part) == 0
               ? Outcome::complete : Outcome::failed;
}
