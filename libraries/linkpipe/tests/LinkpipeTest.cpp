#include <linkpipe/Linkpipe.h>
#include <linkpipe/queue/DownloadedFile.h>
#include <platform/FileMode.h>
#include <standin/Server.h>
#include <testkit/FullDrive.h>
#include <testkit/TestKit.h>
#include <fcntl.h>
#include <fstream>
#include <sys/mount.h>
#include <sys/syscall.h>
#include <sys/xattr.h>
#include <thread>
#include <unistd.h>

using juce::File;
using juce::String;

// A server that the desktop's file manager has opened writes on where it was, though the file was emptied meanwhile.
static bool isOnServer = false;

// Takes the place of the C library's function in the whole test program. When isOnServer is set
// and a file shrinks, its append flag is cleared and its position put at the old end: one of 50000
// bytes that is emptied would be written on from 50000, behind a gap, unless the writer seeks
// first.
extern "C" int ftruncate (int file, off_t size) noexcept
{
    const auto end = lseek (file, 0, SEEK_END);
    const int result = (int) syscall (SYS_ftruncate, file, size);

    if (isOnServer && size < end)
        fcntl (file, F_SETFL, 0), lseek (file, end, SEEK_SET);

    return result;
}

static std::string gzipped (const std::string& content)
{
    juce::MemoryOutputStream packed;
    // The compressor is a temporary, whose destructor writes the end of the stream; packed is
    // complete only after this statement.
    juce::GZIPCompressorOutputStream (packed, 9, juce::GZIPCompressorOutputStream::windowBitsGZIP).write (content.data(), content.size());
    return { static_cast<const char*> (packed.getData()), packed.getDataSize() };
}

TEST (NAConnection, PostsFormsOfBothKinds)
{
    standin::Server server;
    server.route ("/", [] (auto&) { return standin::Answer { "sorry", 503 }; });
    const auto file = test::temporaryFolder().getChildFile ("a.bin");
    // A zero, a line end and a byte that is no UTF-8 show whether the file travels as raw bytes,
    // hence the explicit length.
    file.replaceWithData ("\0\r\n\xff", 4);

    NARequest request (server.address ("/"));
    request.SetRequestParameters ("action", String::fromUTF8 ("a&b=+% ü*"));
    request.SetRequestParameters ("XMLdoc", "<x>");
    request.SetHeaderFields ("X-Own", "1");
    request.SetRequestMethod (NARequest::kPost);
    NAResponse response;
    EXPECT_EQ (NAConnection (request, TransferLimit::reply()).ProcessRequest (response), 0);
    EXPECT_EQ (response.GetStatusCode(), 503);
    EXPECT_EQ (response.GetStatusMessage(), "Not so");
    EXPECT_EQ (response.GetHeaderFields ("Content-Length"), " 5");
    EXPECT_EQ (response.GetResponseData(), "sorry");

    request.SetRequestMethod (NARequest::kFormPost);
    // The two names differ only in case. The first is expected to send the file itself, the second
    // its path as plain text.
    request.SetRequestParameters ("myFiles", file.getFullPathName());
    request.SetRequestParameters ("myfiles", file.getFullPathName());
    EXPECT_EQ (NAConnection (request, TransferLimit::reply()).ProcessRequest (response), 0);

    auto asked = server.requests();
    ASSERT_EQ (asked.size(), 2u);
    // A blank becomes a plus, the plus itself %2B, and the two bytes of the umlaut %C3%BC. XMLdoc
    // comes first though it was set last.
    EXPECT_EQ (asked[0].body, "XMLdoc=%3Cx%3E&action=a%26b%3D%2B%25+%C3%BC*");
    EXPECT_EQ (asked[0].headers["X-Own"], "1");
    EXPECT_EQ (asked[1].headers["X-Own"], "");
    EXPECT_EQ (asked[1].fields["myFiles"], std::string ("\0\r\n\xff", 4));
    EXPECT_EQ (asked[1].fileNames["myFiles"], "a.bin");
    EXPECT_EQ (asked[1].field ("myfiles"), file.getFullPathName());

    // Content marked gzip has to be unpacked, while utf-8 names no compression and the body must
    // stay as it is.
    for (const auto& answer : { standin::Answer { .body = gzipped ("kept so"), .encoding = "gzip" }, { .body = "kept so", .encoding = "utf-8" } })
    {
        server.route ("/", [&] (auto&) { return answer; });
        NAResponse kept;
        EXPECT_EQ (NAConnection (request, TransferLimit::reply()).ProcessRequest (kept), 0) << answer.encoding;
        EXPECT_EQ (kept.GetResponseData(), "kept so") << answer.encoding;
        EXPECT_EQ (Linkpipe::readText (server.address ("/"), TransferLimit::reply()), "kept so") << answer.encoding;
    }

    server.setDown (true);
    NAResponse none;
    EXPECT_NE (NAConnection (request, TransferLimit::reply()).ProcessRequest (none), 0);
    EXPECT_EQ (none.GetStatusCode(), -1);
}

TEST (Linkpipe, OnlyThisMachineIsSpokenToInTheClear)
{
    EXPECT_EQ (Linkpipe::addressOfHost ("127.0.0.1:80"), "http://127.0.0.1:80");

    for (const String host : { "service.invalid", "127.0.0.1.invalid", "localhost.invalid:1", "10.0.0.1" })
        EXPECT_EQ (Linkpipe::addressOfHost (host), "https://" + host);
}

TEST (Linkpipe, AProxyThatRefusesWithoutAnEndHoldsNobodyUp)
{
    juce::StreamingSocket proxy;
    ASSERT_TRUE (proxy.createListener (0, "127.0.0.1"));
    std::thread refusal ([&]
    {
        const std::unique_ptr<juce::StreamingSocket> client (proxy.waitForNextConnection());
        // The head announces 99999999999 bytes, and the thread writes until the client hangs up.
        // If read() ignored its limits of 1000 bytes and one second, it and join() would be held
        // up for a very long time.
        const std::string head = "HTTP/1.1 407 No\r\nContent-Length: 99999999999\r\n\r\n", rest (10000, 'x');
        client->write (head.data(), int (head.size()));

        while (client->write (rest.data(), int (rest.size())) > 0) {}
    });

    setenv ("https_proxy", ("http://127.0.0.1:" + String (proxy.getBoundPort())).toRawUTF8(), 1);
    EXPECT_FALSE (Linkpipe::read ("https://shop.invalid", { 1000, 1 }, [] (auto, auto) { return true; }));
    unsetenv ("https_proxy");
    refusal.join();
}

struct Download : testing::Test
{
    // The same size and seed give the same bytes, so another seed stands for another version of
    // the file.
    static std::string bytes (int size, int seed)
    {
        std::string made (std::size_t (size), 0);
        juce::Random (seed).fillBitsRandomly (made.data(), made.size());
        return made;
    }

    std::unique_ptr<NAURLDownload> make (const String& address = {}, TransferLimit limit = TransferLimit::file())
    {
        auto download = Linkpipe::CreateDownloadInstance (address.isEmpty() ? server.address ("/a b") : address, false, limit);
        download->SetDownloadDestination (folder.getFullPathName(), "file");
        return download;
    }

    // True for a failure, too: tests that care look at the error or the file afterwards.
    static bool ends (NAURLDownload& d)
    {
        return test::pumpUntil ([&] { return d.CheckWhetherDownloadIsComplete() || d.GetErrorType() != keNoError; }, 60000);
    }

    // The download is destroyed at the end with the transfer still held, and its part stays. The
    // fault stays, too, so callers that want the rest set another before they resume.
    void leaveHalf()
    {
        server.serve ("/a b", content);
        server.setFault ("/a b", { .holdAt = 50000 });
        const auto download = make();
        download->StartDownload();
        ASSERT_TRUE (test::pumpUntil ([&] { return download->GetDownloadedSize() == 50000; }, 60000));
    }

    std::string arrived() const
    {
        juce::MemoryBlock data;
        file.loadFileAsData (data);
        return { data.begin(), data.end() };
    }

    standin::Server server;
    const File folder = test::temporaryFolder(), file = folder.getChildFile ("file"), part = folder.getChildFile ("file_part");
    const std::string content = bytes (100000, 1);
};

TEST_F (Download, ResumesOnlyTheSameFile)
{
    // Emptying a part in this test leaves the position at its old end, as ftruncate() above
    // arranges.
    const juce::ScopedValueSetter<bool> fileManagers (isOnServer, true);
    // The last number is how many requests the resumption must make. With 20000 bytes at most per
    // answer, the missing 50000 come as 20000, 20000 and 10000, hence 3. One case replaces the
    // file by another of just the part's length, one by a file shorter than the part.
    const struct { std::string later; standin::Fault fault; std::size_t requests; } cases[] {
        { content, {}, 1 }, { content, { .noRanges = true }, 2 }, { bytes (100000, 2), {}, 2 }, { bytes (50000, 3), {}, 2 },
            { bytes (10, 4), {}, 2 }, { content, { .mostAtOnce = 20000 }, 3 }, { content, { .mostAtOnce = 20000, .inChunks = true }, 3 },
            { content, { .mostAtOnce = 20000, .hidesWhole = true }, 4 } };

    for (auto& [later, fault, requests] : cases)
    {
        leaveHalf();
        server.serve ("/a b", later);
        server.setFault ("/a b", fault);
        const auto before = server.requests().size();
        const auto download = make();
        download->ResumeDownload();
        ASSERT_TRUE (ends (*download));
        EXPECT_TRUE (arrived() == later);
        EXPECT_EQ (server.requests().size() - before, requests);
        EXPECT_EQ (server.requests()[before].headers["Range"], "bytes=50000-");
        EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 1);
    }
}

TEST_F (Download, AsksForFilesAsTheyAreCalled)
{
    server.serve ("/", "x");

    // A hash or a blank in a name is escaped, and so is a percent sign that no two hex digits
    // follow. "%23" is an escape already and stays, as does the question mark before a query.
    for (const auto& [written, sent] : { std::pair (String ("/Loops #1.tzd"), "/Loops%20%231.tzd"), { "/50% off.tzd", "/50%25%20off.tzd" },
                                         { String::fromUTF8 ("/\"x\" {y}^`\\\xc3\xbc.tzd"), "/%22x%22%20%7By%7D%5E%60%5C%C3%BC.tzd" },
                                         { "/a%23b%20c.tzd?d=1%", "/a%23b%20c.tzd?d=1%25" } })
    {
        const auto download = make (server.address (written));
        download->StartDownload();
        EXPECT_TRUE (ends (*download));
        EXPECT_EQ (server.requests().back().target, sent);
    }
}

// Other users, too, can hold a lock on a file that they can read.
TEST_F (Download, IsNobodyElsesUntilItIsWhole)
{
    const auto modeOf = [] (const File& f) { return desktop::FileMode (f).get(); };
    const auto plain = folder.getChildFile ("plain");
    // Made in the ordinary way, this file shows the permissions that the finished download should
    // get.
    std::ofstream (plain.getFullPathName().toStdString()) << "as others are there";
    leaveHalf();
    EXPECT_EQ (modeOf (part), 0600u);

    server.setFault ("/a b", {});
    const auto download = make();
    download->ResumeDownload();
    ASSERT_TRUE (ends (*download) && arrived() == content);
    EXPECT_EQ (modeOf (file), modeOf (plain));

    // Not for a moment: he can be waiting for it.
    std::atomic<bool> isDone = false, wasOpen = false;
    std::thread other ([&]
    {
        // The mask 077 covers the group and all others. Each round below begins and cancels a part
        // while this thread keeps looking, because the moment could be very short.
        while (! isDone)
            wasOpen = wasOpen || (modeOf (part) & 077) != 0;
    });

    for (int i = 0; i < 200 && ! wasOpen; ++i)
    {
        const auto next = make (server.address ("/missing"));
        next->StartDownload();
        EXPECT_TRUE (ends (*next));
        next->CancelDownload();
    }

    isDone = true;
    other.join();
    EXPECT_FALSE (wasOpen);
}

TEST_F (Download, WhatWentWrongNeverTakesTheFinalName)
{
    server.serve ("/a b", content);
    server.route ("/away", [] (auto&) { return standin::Answer { .status = 302, .location = "file:///etc/passwd" }; });

    // Runs one case and returns its error. A failure must leave no final file and a progress below
    // 1, even where nearly all has come.
    const auto errorOf = [&] (const standin::Fault& fault, const String& address = {})
    {
        server.setFault ("/a b", fault);
        const auto download = make (address);
        download->SetFileSize (100000);
        download->StartDownload();
        EXPECT_TRUE (ends (*download));
        EXPECT_FALSE (file.exists());
        EXPECT_LT (download->GetProgress(), 1);
        return download->GetErrorType();
    };

    EXPECT_EQ (errorOf ({ .status = 404 }), keFailed);
    // One byte is missing of 100000. In the next case no length is sent, so only the size set
    // beforehand can show that 500 bytes are too few.
    EXPECT_EQ (errorOf ({ .cutAt = 99999 }), keFailed);
    EXPECT_EQ (errorOf ({ .cutAt = 500, .noLength = true }), keFailed);
    EXPECT_EQ (errorOf ({ .cutAt = 500, .inChunks = true }), keFailed);
    EXPECT_EQ (errorOf ({}, server.address ("/away")), keFailed);
    EXPECT_EQ (errorOf ({}, "file:///etc/passwd"), keFailed);

    part.deleteFile();
    server.serve ("/empty", "");
    EXPECT_EQ (errorOf ({}, server.address ("/empty")), keFailed);

    part.deleteFile();

    {
        const FullDrive full;
        EXPECT_EQ (errorOf ({}), keFailed);
    }

    part.deleteFile();
    server.setDown (true);
    EXPECT_EQ (errorOf ({}), keInternetDown);
}

TEST_F (Download, EndsAtTheLimitOfWhoAskedForIt)
{
    // 99999 is one byte less than the content, tried with a length, without one and in chunks. The
    // last case has room enough but stalls at 500 bytes and must end after its one second.
    const struct { standin::Fault fault; TransferLimit limit; } cases[] {
        { {}, { 99999, 60 } }, { { .noLength = true }, { 99999, 60 } }, { { .inChunks = true }, { 99999, 60 } },
        { { .holdAt = 500 }, { 100000, 1 } } };

    for (auto& [fault, limit] : cases)
    {
        server.serve ("/a b", content);
        server.setFault ("/a b", fault);
        const auto download = make ({}, limit);
        download->StartDownload();
        ASSERT_TRUE (ends (*download));
        EXPECT_EQ (download->GetErrorType(), keFailed);
        EXPECT_FALSE (file.exists());
        EXPECT_LT (part.getSize(), 100000);
        EXPECT_EQ (Linkpipe::readText (server.address ("/a b"), limit), "");
    }

    // What comes with a redirect counts, too.
    server.serve ("/next", "next");
    server.route ("/moved", [&] (auto&) { return standin::Answer { .body = content, .status = 302, .location = server.address ("/next") }; });
    // The redirect's own body of 100000 bytes just fits here and is one too many in the next line,
    // though the text wanted has only 4 bytes. The two aren't added up, or 100004 would fail here.
    EXPECT_EQ (Linkpipe::readText (server.address ("/moved"), { 100000, 60 }), "next");
    EXPECT_EQ (Linkpipe::readText (server.address ("/moved"), { 99999, 60 }), "");

    leaveHalf();
    server.setFault ("/a b", {});
    // The limit is for the whole file: 50000 bytes lie there and only 50000 are to come, yet
    // together they exceed 99999.
    const auto download = make ({}, { 99999, 60 });
    download->ResumeDownload();
    ASSERT_TRUE (ends (*download));
    EXPECT_FALSE (file.exists());

    // Whatever size is told, even the least or greatest number there is, the limits must stay
    // positive.
    for (const juce::int64 told : { std::numeric_limits<juce::int64>::min(), std::numeric_limits<juce::int64>::max() })
    {
        EXPECT_GT (TransferLimit::fileOf (told).bytes, 0);
        EXPECT_GT (TransferLimit::fileOf (told).seconds, 0);
    }
}

TEST_F (Download, AByteNowAndThenIsAsGoodAsNone)
{
    int sent = 50000;
    server.serve ("/a b", content);
    server.setFault ("/a b", { .holdAt = sent });
    const auto download = make();
    download->SetPatience (2);
    download->StartDownload();
    // Each round lets one more byte through, so the transfer never quite stops. It must still give
    // up, and before 1000 such bytes have come.
    EXPECT_TRUE (test::pumpUntil ([&]
    {
        juce::Thread::sleep (50);
        server.setFault ("/a b", { .holdAt = ++sent });
        return download->GetErrorType() != keNoError;
    }, 20000));
    EXPECT_LT (sent, 51000);
}

// Three can come at a time, and each of them alone would fit.
TEST_F (Download, LeavesRoomWhereOthersHaveTakenIt)
{
    const auto drive = folder.getChildFile ("drive");
    ASSERT_TRUE (drive.createDirectory());

    if (mount ("none", drive.getFullPathName().toRawUTF8(), "tmpfs", 0, "size=100m") != 0)
        GTEST_SKIP() << "only root may mount";

    const juce::ScopeGuard unmount { [&] { umount2 (drive.getFullPathName().toRawUTF8(), MNT_DETACH); } };
    constexpr int megabyte = 1 << 20;
    server.serve ("/a b", std::string (60 * megabyte, 'x'));
    server.setFault ("/a b", { .holdAt = megabyte });
    const auto download = make();
    download->SetDownloadDestination (drive.getFullPathName(), "file");
    download->StartDownload();
    ASSERT_TRUE (test::pumpUntil ([&] { return download->GetDownloadedSize() == megabyte; }, 60000));

    // One MiB of the 60 has come. The other file takes 60, so 39 are left for the missing 59, and
    // the download must stop with more than 10 still free.
    ASSERT_TRUE (drive.getChildFile ("other").replaceWithData (juce::MemoryBlock (60 * megabyte, true).getData(), 60 * megabyte));
    server.setFault ("/a b", {});
    ASSERT_TRUE (ends (*download));
    EXPECT_EQ (download->GetErrorType(), keFailed);
    EXPECT_GT (drive.getBytesFreeOnVolume(), 10 * megabyte);

    // One can come after the other, and each tells no length.
    ASSERT_TRUE (drive.getChildFile ("other").deleteFile());
    server.setFault ("/a b", { .noLength = true });

    // Six times 60 MiB can't fit into 100, and without a length nothing can be reckoned
    // beforehand. Each may end either way; what counts is the space left.
    for (int i = 0; i < 6; ++i)
    {
        const auto next = make();
        next->SetDownloadDestination (drive.getFullPathName(), "next" + String (i));
        next->StartDownload();
        ASSERT_TRUE (ends (*next));
    }

    EXPECT_GE (drive.getBytesFreeOnVolume(), megabyte - 100'000);
}

TEST_F (Download, AnAnnouncedSizeThatIsWrongKeepsNobodyFromTheFile)
{
    server.serve ("/a b", content);

    // One byte too few and one too many are announced; the true size is 100000, and GetFileSize()
    // must tell it afterwards.
    for (const bool inChunks : { false, true })
        for (const int announced : { 99999, 100001 })
        {
            server.setFault ("/a b", { .inChunks = inChunks });
            const auto download = make();
            download->SetFileSize (announced);
            download->StartDownload();
            ASSERT_TRUE (ends (*download));
            EXPECT_TRUE (arrived() == content && file.deleteFile()) << inChunks << announced;
            EXPECT_EQ (download->GetFileSize(), 100000);
        }

    // Neither does that of another file, which lay there when the transfer began.
    server.serve ("/a b", content + content + content);
    server.setFault ("/a b", { .cutAt = 1000 });
    const auto download = make();
    download->SetFileSize (100000);
    download->StartDownload();
    ASSERT_TRUE (ends (*download));
    // The size told is now that of the longer file, not the announced 100000; the file that comes
    // next is shorter again.
    EXPECT_GT (download->GetFileSize(), 100000);
    server.serve ("/a b", content);
    server.setFault ("/a b", {});
    download->ResumeDownload();
    ASSERT_TRUE (ends (*download));
    EXPECT_TRUE (arrived() == content);
}

// The scripts of some shops give up in the middle, and end their reply as they should.
TEST_F (Download, HalfAFileIsNoneWhoeverSaysItIsWhole)
{
    server.serve ("/a b", content.substr (0, 70000));
    const auto download = make();
    // The reply ends properly after 70000 bytes, and an announced size alone keeps no file back,
    // as the test above shows. So this function has to refuse it.
    download->looksWhole = [] (auto& arrived) { return arrived.getSize() == 100000; };

    for (const bool inChunks : { false, true })
    {
        server.setFault ("/a b", { .inChunks = inChunks });
        download->SetFileSize (100000);
        download->StartDownload();
        ASSERT_TRUE (ends (*download));
        EXPECT_EQ (download->GetErrorType(), keFailed) << inChunks;
        EXPECT_FALSE (file.exists());

        download->ResumeDownload();    // the server says that nothing is left
        ASSERT_TRUE (ends (*download));
        EXPECT_FALSE (file.exists()) << inChunks;
    }

    server.serve ("/a b", content);
    download->ResumeDownload();
    ASSERT_TRUE (ends (*download));
    EXPECT_TRUE (arrived() == content && file.deleteFile());

    // Nor is an excuse a file that nobody has told the size of.
    server.serve ("/a b", "Sorry");
    server.setFault ("/a b", {});
    const auto unknown = make();
    unknown->looksWhole = download->looksWhole;
    unknown->StartDownload();
    ASSERT_TRUE (ends (*unknown));
    EXPECT_EQ (unknown->GetErrorType(), keFailed);
    EXPECT_FALSE (file.exists());

    leaveHalf();
    // The server gives nothing of the rest. That has to end as a failure and not in request after
    // request.
    server.setFault ("/a b", { .mostAtOnce = 0 });
    const auto rest = make();
    rest->ResumeDownload();
    ASSERT_TRUE (ends (*rest));
    EXPECT_EQ (rest->GetErrorType(), keFailed);
    EXPECT_FALSE (file.exists());
}

// Though nobody has asked for it.
TEST_F (Download, WhatItsServerKeepsPackedArrivesUnpacked)
{
    server.route ("/a b", [&] (auto&) { return standin::Answer { .body = gzipped (content), .encoding = "gzip" }; });
    // Random bytes hardly shrink, so 70000 packed ones unpack to more than the 50000 awaited
    // below.
    server.setFault ("/a b", { .holdAt = 70000 });
    const auto download = make();
    download->SetFileSize (juce::int64 (content.size()));
    download->StartDownload();
    ASSERT_TRUE (test::pumpUntil ([&] { return download->GetDownloadedSize() > 50000; }, 60000));
    download->PauseDownload();
    server.setFault ("/a b", {});
    download->ResumeDownload();    // of packed pieces nothing can be made
    ASSERT_TRUE (ends (*download));
    EXPECT_TRUE (arrived() == content);

    const auto archive = make();
    // Here the name itself says that the file is packed, so it must be kept as it came.
    archive->SetDownloadDestination (folder.getFullPathName(), "file.tar.gz");
    archive->StartDownload();
    ASSERT_TRUE (ends (*archive));
    EXPECT_EQ (archive->GetFile().getSize(), juce::int64 (gzipped (content).size()));
}

TEST_F (Download, APageOfExcusesCostsNothingThatHasArrived)
{
    leaveHalf();
    // The page begins with a blank line and capitals, and isn't what the part belongs to. It must
    // be refused without touching the 50000 bytes, which the Range below proves.
    server.serve ("/a b", "\n<!DOCTYPE HTML><html>Welcome to our hotel</html>");
    const auto download = make();
    download->ResumeDownload();
    ASSERT_TRUE (ends (*download));
    EXPECT_EQ (download->GetErrorType(), keFailed);
    EXPECT_FALSE (file.exists());

    server.serve ("/a b", content);
    server.setFault ("/a b", {});
    download->ResumeDownload();
    ASSERT_TRUE (ends (*download));
    EXPECT_EQ (server.requests().back().headers["Range"], "bytes=50000-");
    EXPECT_TRUE (arrived() == content);
}

TEST_F (Download, AnExcuseThatDoesntSayItsLengthLeavesWhatHasArrived)
{
    leaveHalf();
    server.serve ("/a b", R"({"error":"this link has expired"})");
    // The answer starts afresh and tells no length, so its shortness shows only at its end; the
    // part must still be there then.
    server.setFault ("/a b", { .noRanges = true, .inChunks = true });
    const auto download = make();
    download->SetFileSize (100000);
    download->ResumeDownload();
    ASSERT_TRUE (ends (*download));
    EXPECT_EQ (download->GetErrorType(), keFailed);
    EXPECT_EQ (part.getSize(), 50000);
}

TEST_F (Download, AnExcuseOfAnyKindIsNoFile)
{
    for (const bool inChunks : { false, true })
    {
        // The page is 90715 bytes long, near the size of the real file, and 700 line feeds come
        // before its first tag, so neither its size nor its first bytes give it away.
        server.serve ("/a b", inChunks ? std::string (700, '\n') + "<!DOCTYPE html>" + std::string (90000, ' ')
                                       : R"({"error":"this link has expired"})");
        server.setFault ("/a b", { .inChunks = inChunks });
        const auto download = make();
        download->SetFileSize (100000);
        download->StartDownload();
        ASSERT_TRUE (ends (*download));
        EXPECT_EQ (download->GetErrorType(), keFailed);
        // Nothing of the excuse may stay, or a resumption would add the file's rest to it.
        EXPECT_EQ (part.getSize(), 0);
        EXPECT_EQ (download->GetFileSize(), 100000);
    }
}

TEST_F (Download, WhatOthersLaidInItsPlaceIsReplaced)
{
    const auto thesis = test::temporaryFolder().getChildFile ("thesis"), version = folder.getChildFile ("file_part.version");
    thesis.replaceWithText ("mine");
    server.serve ("/a b", content);

    // A symbolic link, a hard link, a pipe and a folder with something in it. Writing through
    // either link would change the thesis, and opening the pipe could wait for ever.
    const std::function<void (const File&)> obstacles[] {
        [&] (auto& file) { thesis.createSymbolicLink (file, true); },
        [&] (auto& file) { link (thesis.getFullPathName().toRawUTF8(), file.getFullPathName().toRawUTF8()); },
        [&] (auto& file) { mkfifo (file.getFullPathName().toRawUTF8(), 0666); },
        [&] (auto& file) { file.getChildFile ("his").create(); } };

    for (auto& lay : obstacles)
        for (const bool resumes : { false, true })
        {
            lay (part);
            lay (version);
            const auto download = make();
            // The folder is no file to resume, so both of its rounds start anew.
            resumes && part.existsAsFile() ? download->ResumeDownload() : download->StartDownload();

            ASSERT_TRUE (ends (*download));
            EXPECT_TRUE (arrived() == content && file.deleteFile());
            EXPECT_EQ (thesis.loadFileAsString(), "mine");
        }

    for (auto& request : server.requests())
        EXPECT_EQ (request.headers["If-Range"], "");
}

// Whoever can rename what lies in the folder could have it completed, and read it then.
TEST_F (Download, APrivateFileWithThePartsNameIsNotCompleted)
{
    const auto diary = folder.getChildFile ("diary");
    leaveHalf();
    server.setFault ("/a b", {});
    // The diary takes the part's name and keeps its own mode of 0600, the same as a part has, so
    // the mode can't tell them apart.
    ASSERT_TRUE (diary.replaceWithText ("private") && chmod (diary.getFullPathName().toRawUTF8(), 0600) == 0 && diary.moveFileTo (part));
    ASSERT_EQ (chmod (folder.getFullPathName().toRawUTF8(), 0777), 0);

    const auto download = make();
    download->ResumeDownload();
    ASSERT_TRUE (ends (*download));
    EXPECT_TRUE (arrived() == content);

    const auto others = folder.findChildFiles (File::findFiles, false, "file_part*");
    ASSERT_EQ (others.size(), 1);
    EXPECT_EQ (others[0].loadFileAsString(), "private");
    EXPECT_EQ (desktop::FileMode (others[0]).get(), 0600u);
}

TEST_F (Download, AColleaguesPartStaysAndKeepsNobodyOut)
{
    server.serve ("/a b", content);
    part.replaceWithText ("his");

    // The group stays as it is with -1. Without root the file can't change its owner, and the rest
    // would prove nothing.
    if (chown (part.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can give a file away.";

    // Cancelling clears away parts, but this one belongs to someone else and must stay.
    make()->CancelDownload();
    const auto download = make();
    download->StartDownload();
    ASSERT_TRUE (ends (*download));
    EXPECT_TRUE (arrived() == content);
    EXPECT_EQ (part.loadFileAsString(), "his");
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 2);
}

TEST_F (Download, GoesOnWithItsOwnPartThoughAColleagueHasEndedHis)
{
    ASSERT_TRUE (part.replaceWithText ("his"));

    if (chown (part.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can give a file away.";

    // His file has the usual name, so this part has to get another.
    leaveHalf();
    server.setFault ("/a b", {});
    ASSERT_TRUE (part.deleteFile());
    const auto download = make();
    // The usual name is free now, and the part under the other one must be found all the same.
    ASSERT_TRUE (download->findPart());
    download->ResumeDownload();
    ASSERT_TRUE (ends (*download));
    EXPECT_EQ (server.requests().back().headers["Range"], "bytes=50000-");
    EXPECT_TRUE (arrived() == content);
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 1);
}

TEST_F (Download, ComesWhateverNamesAColleagueHasTaken)
{
    constexpr int many = 1000;
    server.serve ("/a b", content);
    const auto lay = [] (const File& his)    // open to all, as if the program had begun it
    {
        const auto path = his.getFullPathName().toStdString();
        return his.create() && chmod (path.c_str(), 0666) == 0 && setxattr (path.c_str(), "user.korvane.part", "", 0, 0) == 0
            && chown (path.c_str(), 12345, gid_t (-1)) == 0;
    };

    // The first round takes "file_part" and "file", the second "file_part2" and "file (2)", and so
    // on to 1000.
    for (int i = 1; i <= many; ++i)
        if (! lay (folder.getChildFile ("file_part" + (i > 1 ? String (i) : String()))) || ! lay (i > 1 ? DownloadedFile::numbered (file, i) : file))
            GTEST_SKIP() << "Only root can give files away.";

    const auto download = make();
    download->giveName = [&] (auto& whole, auto& wanted) { return DownloadedFile::give ("shop", whole, wanted); };
    download->StartDownload();
    ASSERT_TRUE (ends (*download));
    EXPECT_EQ (download->GetFile().getSize(), 100000);
    EXPECT_TRUE (desktop::FileMode (download->GetFile()).isOfUser()) << "else he could read what was bought";
    // His 2000 files are all there, and the download has added just one, with no part left.
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 2 * many + 1);
}

TEST_F (Download, AColleaguesNoteDoesntCloseTheFileToOthers)
{
    server.serve ("/a b", content);
    const auto note = folder.getChildFile ("file_part.version"), usual = folder.getChildFile ("usual");
    // The usual file shows the mode that the download should have; the note's 0600 must not pass
    // to it.
    ASSERT_TRUE (usual.create() && note.create() && chmod (note.getFullPathName().toRawUTF8(), 0600) == 0);

    if (chown (note.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can give a file away.";

    const auto download = make();
    download->StartDownload();
    ASSERT_TRUE (ends (*download));
    EXPECT_EQ (desktop::FileMode (file).get(), desktop::FileMode (usual).get());
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 2);
}

TEST_F (Download, TwoOfOneNameDontMix)
{
    server.serve ("/a b", content);
    server.serve ("/other", bytes (100000, 2));
    server.setFault ("/a b", { .holdAt = 50000 });
    const auto first = make(), second = make (server.address ("/other"));
    first->StartDownload();
    ASSERT_TRUE (test::pumpUntil ([&] { return first->GetDownloadedSize() == 50000; }, 60000));

    // Resuming goes for the part that the first is still writing, since both have the same
    // destination. The second must fail, and the first go on undisturbed.
    second->ResumeDownload();
    ASSERT_TRUE (ends (*second));
    EXPECT_EQ (second->GetErrorType(), keFailed);

    server.setFault ("/a b", {});
    ASSERT_TRUE (ends (*first));
    EXPECT_TRUE (arrived() == content);
}

TEST_F (Download, CancellingLeavesNothing)
{
    // First a download that hasn't begun, and knows the part only from the folder; then one that
    // is under way.
    for (const bool isRunning : { false, true })
    {
        leaveHalf();
        const auto download = make();

        if (isRunning)
            download->ResumeDownload();

        download->CancelDownload();
        EXPECT_TRUE (download->CheckWhetherDownloadIsComplete());
        EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 0);
    }
}

TEST_F (Download, SynchronousLeavesTheNameToTheCaller)
{
    server.serve ("/a", content);
    server.setFault ("/a", { .noLength = true });
    // It starts at 0.5, so a 1 at the end must have been written by the download.
    std::atomic<double> progress = 0.5;
    NAURLDownload download (server.address ("/a"), true, TransferLimit::file());
    download.SetProgressVariable (progress);

    // The name leads out of its folder and has to be refused.
    download.SetDownloadDestination (folder.getChildFile ("below").getFullPathName(), "../file");
    download.StartDownload();
    EXPECT_EQ (download.GetErrorType(), keFailed);

    download.SetDownloadDestination (folder.getFullPathName(), "file");
    // This returns only when the transfer has ended, so nothing is pumped here.
    download.StartDownload();
    EXPECT_TRUE (download.CheckWhetherDownloadIsComplete());
    EXPECT_EQ (progress, 1);
    // Whole, but still under the part's name: the caller renames it.
    EXPECT_EQ (part.getSize(), 100000);
    EXPECT_FALSE (file.exists());

    server.setFault ("/a", {});
    download.ResumeDownload();    // nothing is left to fetch
    EXPECT_TRUE (download.CheckWhetherDownloadIsComplete());
    EXPECT_EQ (server.requests().size(), 2u);
}
