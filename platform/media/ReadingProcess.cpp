#include <platform/WorkTime.h>
#include <platform/media/FFmpeg.h>
#include <platform/media/LocalFile.h>
#include <platform/media/OpenedMovie.h>
#include <platform/media/ReadingProcess.h>
#include <toolkit/FreeMemory.h>
#include <toolkit/ObjectMemory.h>
#include <toolkit/WorkPool.h>
#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <linux/audit.h>
#include <linux/filter.h>
#include <linux/landlock.h>
#include <linux/seccomp.h>
#include <poll.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/time.h>
#include <unistd.h>

namespace media
{
    static constexpr int mostAtOnce = 1 << 20;    // bytes of the file
    static constexpr int momentMs = 5000;
    static bool isOther = false;
    static std::atomic<int> numLines { 0 };
    static int maker = -1;                        // socket of the process that makes the others
    static std::mutex idleLock;

    static juce::uint32 now()    { return juce::Time::getMillisecondCounter(); }

    struct ReadingProcess::Message
    {
        // The program sends the first four, the other process the rest.
        enum Kind { begin, question, bytes, end, begun, wantedBytes, answer, failure, log };

        Kind kind = end;
        int number = 0;             // of bytes, at the beginning of those that come along, or the kind of the failure
        juce::int64 place = 0;      // in the file; at the beginning its length, and with an answer the microseconds that it took
        Work work = nullptr;
        size_t size = 0;
        std::array<char, 1024> content {};

        void setText (const juce::String& text)    { size = text.copyToUTF8 (content.data(), content.size()) - 1; }
        juce::String getText() const               { return juce::String::fromUTF8 (content.data(), (int) size); }
    };

    // Handles that go along are new ones on the other side.
    using Handles = std::array<int, 2>;
    static constexpr int none = -1;

    static bool sendAll (int socket, const void* data, size_t bytes, const Handles& handles, int flags = 0)
    {
        const auto number = (size_t) std::ranges::count_if (handles, [] (int h) { return h != none; }), size = number * sizeof (int);
        alignas (cmsghdr) char control[CMSG_SPACE (sizeof (handles))] {};
        iovec content { const_cast<void*> (data), bytes };
        msghdr message { .msg_iov = &content, .msg_iovlen = 1 };

        if (number > 0)
        {
            message.msg_control = control;
            message.msg_controllen = CMSG_SPACE (size);
            auto* const head = CMSG_FIRSTHDR (&message);
            *head = { .cmsg_len = CMSG_LEN (size), .cmsg_level = SOL_SOCKET, .cmsg_type = SCM_RIGHTS };
            std::memcpy (CMSG_DATA (head), handles.data(), size);
        }

        return TEMP_FAILURE_RETRY (sendmsg (socket, &message, MSG_NOSIGNAL | flags)) > 0;
    }

    static ssize_t receiveAll (int socket, void* data, size_t bytes, Handles& handles)
    {
        alignas (cmsghdr) char control[CMSG_SPACE (sizeof (handles))] {};
        iovec content { data, bytes };
        msghdr message { .msg_iov = &content, .msg_iovlen = 1, .msg_control = control, .msg_controllen = sizeof (control) };
        const auto got = TEMP_FAILURE_RETRY (recvmsg (socket, &message, MSG_CMSG_CLOEXEC));
        handles.fill (none);

        if (const auto* head = CMSG_FIRSTHDR (&message); got > 0 && head != nullptr && head->cmsg_type == SCM_RIGHTS)
            std::memcpy (handles.data(), CMSG_DATA (head), std::min (sizeof (handles), head->cmsg_len - CMSG_LEN (0)));

        return got;
    }

    // Each of the two has one end: a socket, and memory that both see. It begins with the file's bytes.
    struct ReadingProcess::Line
    {
        Line (int s, int m) : socket (s), memory (m)    { ++numLines; }

        ~Line()
        {
            --numLines;
            close (socket);
            close (memory);

            if (start != nullptr)
                munmap (start, mapped);
        }

        JUCE_DECLARE_NON_COPYABLE (Line)

        bool send (const Message& message, int flags = 0, int file = none) const
        {
            return sendAll (socket, &message, offsetof (Message, content) + message.size, { file, none }, flags);
        }

        bool receive (Message& message) const
        {
            const auto got = TEMP_FAILURE_RETRY (recv (socket, &message, sizeof (message), 0));
            return isWhole (message, got);
        }

        // The first one of a file
        bool receive (Message& message, int& fileHandle) const
        {
            Handles handles;
            const auto got = receiveAll (socket, &message, sizeof (message), handles);
            fileHandle = handles[0];
            return isWhole (message, got);
        }

        static bool isWhole (const Message& message, ssize_t got)
        {
            return got >= (ssize_t) offsetof (Message, content) && message.size <= (size_t) got - offsetof (Message, content);
        }

        bool isReady (int waitMs) const
        {
            pollfd ready { socket, POLLIN, 0 };
            return poll (&ready, 1, waitMs) > 0;
        }

        uint8_t* getMemory (size_t bytes)
        {
            constexpr size_t step = 1 << 20;
            const auto wanted = (bytes + step - 1) / step * step;
            struct stat info {};

            if (wanted <= mapped)
                return start;

            const bool isThere = fstat (memory, &info) == 0 && ((size_t) info.st_size >= wanted || ftruncate (memory, (off_t) wanted) == 0);
            auto* const larger = ! isThere          ? MAP_FAILED
                               : start == nullptr   ? mmap (nullptr, wanted, PROT_READ | PROT_WRITE, MAP_SHARED, memory, 0)
                                                    : mremap (start, mapped, wanted, MREMAP_MAYMOVE);
            if (larger == MAP_FAILED)
                throw Error (Error::noMemory, "There is not enough memory.");

            if (isOther)    // page by page it takes as long as decoding
                madvise (static_cast<uint8_t*> (larger) + mapped, wanted - mapped, MADV_POPULATE_WRITE);

            mapped = wanted;
            return start = static_cast<uint8_t*> (larger);
        }

        void giveBack (size_t from) const    // on both sides
        {
            if (mapped > from)
                madvise (start + from, mapped - from, MADV_REMOVE);
        }

        uint8_t* getRoom (size_t bytes)    { return getMemory (mostAtOnce + bytes) + mostAtOnce; }

        const int socket, memory;
        std::optional<Message> early;    // a question that came while the file was read
        uint8_t* start = nullptr;
        size_t mapped = 0;
        juce::uint32 idleSince = 0;
        int idleMs = momentMs;           // then it ends
    };

    void copyBytes (void* to, const void* from, size_t number)
    {
        constexpr long piece = 4 << 20;    // to wake another thread takes as long as to copy less
        inBands ((long) number, piece, [&] (long first, long end)
        {
            std::memcpy (static_cast<char*> (to) + first, static_cast<const char*> (from) + first, size_t (end - first));
        });
    }

    //---- In the program

    void ReadingProcess::prepare()
    {
        // Sanitizers watch the program itself.
       #if ! (__has_feature (address_sanitizer) || __has_feature (thread_sanitizer) || __has_feature (memory_sanitizer))
        int ends[2];

        if (maker >= 0 || socketpair (AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0)
            return;

        const auto process = fork();

        if (process == 0)
        {
            close (ends[0]);
            makeProcesses (ends[1]);
        }

        close (ends[1]);

        if (process > 0)
            maker = ends[0];
        else
            close (ends[0]);
       #endif
    }

    std::unique_ptr<ReadingProcess::Line> ReadingProcess::makeNew()
    {
        constexpr int most = 100;    // or the program could open no other files
        int ends[2];

        if (maker < 0 || numLines >= most || socketpair (AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0)
            return nullptr;

        auto line = std::make_unique<Line> (ends[0], memfd_create ("media", MFD_CLOEXEC | MFD_ALLOW_SEALING));
        fcntl (line->memory, F_ADD_SEALS, F_SEAL_SHRINK);    // whoever reads what isn't there any more would end

        const bool isSent = line->memory >= 0 && sendAll (maker, "", 1, { ends[1], line->memory });
        close (ends[1]);
        return isSent ? std::move (line) : nullptr;
    }

    // Those that have read a file soon read the next one: their memory and their libraries' tables are ready.
    ReadingProcess::Idle& ReadingProcess::getIdle()
    {
        static auto& idle = *new Idle;
        std::erase_if (idle, [] (auto& line) { return now() - line->idleSince > (juce::uint32) line->idleMs; });
        return idle;
    }

    std::unique_ptr<ReadingProcess::Line> ReadingProcess::takeIdle()
    {
        const std::scoped_lock hold (idleLock);
        auto& idle = getIdle();

        if (idle.empty())
            return nullptr;

        auto line = std::move (idle.back());
        idle.pop_back();
        return line;
    }

    ReadingProcess::ReadingProcess (Work w, juce::InputStream& f) : reader (w), file (f) {}

    ReadingProcess::~ReadingProcess()
    {
        constexpr size_t mostIdle = 8, mostForLong = 2;    // several threads may read pictures. A film has one process, and its sound
        constexpr int longMs = 60'000;    // who looks through films soon opens the next one, for which a new process takes several times as long

        if (line == nullptr)
            return;

        {
            const std::scoped_lock hold (idleLock);
            line->idleMs = getIdle().size() < mostForLong ? longMs : momentMs;
        }

        if (! line->send ({ .kind = Message::end, .number = line->idleMs }))
            return;

        const std::scoped_lock hold (idleLock);
        line->idleSince = now();

        if (auto& idle = getIdle(); idle.size() < mostIdle)
            idle.push_back (std::move (line));
    }

    std::unique_ptr<ReadingProcess> ReadingProcess::begin (Work work, juce::InputStream& file)
    {
        if (maker < 0 || ! isWanted)
            return nullptr;

        std::unique_ptr<ReadingProcess> process (new ReadingProcess (work, file));
        return process->beginAnew() ? std::move (process) : nullptr;
    }

    // It isn't waited for: small files are read by many thousands, and their first bytes and the first question are there when it wakes.
    bool ReadingProcess::beginAnew()
    {
        constexpr int mostAtFirst = 1 << 16;
        const auto* const local = dynamic_cast<LocalFile*> (&file);

        for (isNew = false; ! isNew;)
        {
            line = takeIdle();
            isNew = line == nullptr;

            if (isNew && (line = makeNew()) == nullptr)
                return false;

            Message message { .kind = Message::begin, .place = file.getTotalLength(), .work = reader };

            if (local == nullptr && ! isNew && file.setPosition (0))    // a new one hasn't made its memory yet
                message.number = std::max (0, file.read (line->getMemory (mostAtOnce), mostAtFirst));

            if (line->send (message, 0, local != nullptr ? local->getHandle() : none))
                return true;
        }

        return false;
    }

    void ReadingProcess::ask (const void* question, size_t bytes, void* answer, size_t bytesOfAnswer)
    {
        const auto getTime = [] { return juce::Time::getMillisecondCounterHiRes() / 1000; };
        const auto start = getTime();
        auto worked = std::numeric_limits<double>::max();    // what ended it has kept it busy all the time
        const juce::ScopeGuard count { [&] { desktop::secondsOfReaders += std::clamp (worked, 0.0, std::max (0.0, getTime() - start)); } };
        Message message;
        jassert (bytes <= message.content.size());

        for (bool isAnswered = false; ! isAnswered;)
        {
            message = { .kind = Message::question, .size = bytes };
            std::memcpy (message.content.data(), question, bytes);

            try
            {
                if (line == nullptr || ! line->send (message))
                    fail();

                await (message);
                isAnswered = true;
            }
            catch (...)
            {
                // One that was idle may just have ended, or still decode a frame that nobody wants any more.
                const bool hasMissedIt = ! hasBegun && ! isNew && ! shouldReadersEnd();
                end();    // it may wait for an answer itself

                if (! hasMissedIt || ! beginAnew())
                    throw;
            }
        }

        worked = double (message.place) * 1e-6;

        if (message.kind == Message::failure)
            throw Error ((Error::Kind) juce::jlimit<int> (Error::cannotOpen, Error::failed, message.number), message.getText());

        if (message.kind != Message::answer || message.size != bytesOfAnswer)
            fail();

        std::memcpy (answer, message.content.data(), bytesOfAnswer);

        if (spoil != nullptr)
            spoil (answer, bytesOfAnswer);
    }

    // The process ends with its line.
    void ReadingProcess::fail()
    {
        line = nullptr;
        throw Error (Error::failed, "The file can't be read: it takes more time or memory than it should, or is damaged.");
    }

    void ReadingProcess::await (Message& message)
    {
        constexpr juce::uint32 longestToEnd = 100;
        constexpr int interval = 20, longestSilenceMs = 10 * 60 * 1000, longestToWakeMs = 100;
        int silentMs = 0;    // not by the clock: both may have been suspended
        std::optional<juce::uint32> toEndSince;

        for (;;)
        {
            if (! toEndSince && shouldReadersEnd())
                toEndSince = now();

            if (line->isReady (interval))
            {
                if (! line->receive (message))
                    fail();

                if (message.kind == Message::log)
                    juce::Logger::writeToLog (message.getText());
                else if (message.kind == Message::begun && ! hasBegun)
                    hasBegun = true;
                else if (hasBegun && message.kind != Message::wantedBytes)
                    return;
                else if (toEndSince || message.kind != Message::wantedBytes)
                    fail();
                else if (hasBegun)    // or it was for the file before
                    sendBytes (message);

                silentMs = 0;
            }
            else if ((silentMs += interval) > (hasBegun || isNew ? longestSilenceMs : longestToWakeMs)
                      || (toEndSince && now() - *toEndSince > longestToEnd))
            {
                fail();
            }
        }
    }

    void ReadingProcess::sendBytes (const Message& wanted)
    {
        Message bytes { .kind = Message::bytes };

        if (file.setPosition (wanted.place))
            bytes.number = file.read (line->getMemory (mostAtOnce), juce::jlimit (0, mostAtOnce, wanted.number));

        line->send (bytes);
    }

    void ReadingProcess::end()    { line = nullptr; }

    const uint8_t* ReadingProcess::getRoom (size_t bytes) const    { return line->getRoom (bytes); }

    //---- In the other processes

    // Once for all, and mostly before the user opens anything
    static void loadLibraries()
    {
        try
        {
            ffmpeg::loadLibraries();
        }
        catch (const Error&)
        {
            // one is missing: each file will say it
        }
    }

    // They inherit nothing of what the program does later, and none of its threads.
    void ReadingProcess::makeProcesses (int program)
    {
        std::signal (SIGCHLD, SIG_IGN);    // nobody asks how they ended

        for (const int end : { SIGTERM, SIGINT, SIGHUP })    // of the session: the program may still save a film, and they end with it
            std::signal (end, SIG_IGN);

        prctl (PR_SET_NAME, "korvane-reader");
        setsid();    // or they could type into the terminal in which the program was started

        if (const int nowhere = open ("/dev/null", O_RDWR | O_CLOEXEC); nowhere >= 0)
            for (const int handle : { STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO })
                dup2 (nowhere, handle);

        constexpr int afterTheStartMs = 2000;
        pollfd asked { program, POLLIN, 0 };
        poll (&asked, 1, afterTheStartMs);

        if ((asked.revents & POLLHUP) != 0)
            _exit (0);

        loadLibraries();

        for (;;)
        {
            Handles handles;
            char letter = 0;

            if (receiveAll (program, &letter, 1, handles) <= 0)    // it has ended
                _exit (0);

            if (fork() == 0)
            {
                close (program);
                work (std::make_unique<Line> (handles[0], handles[1]));
            }

            for (const int handle : handles)
                close (handle);
        }
    }

    // Of the files only those of the system stay, which libraries may still load. What the kernel doesn't know it leaves out.
    static void giveUpRights()
    {
        prctl (PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);

        constexpr __u64 all = 2 * LANDLOCK_ACCESS_FS_MAKE_SYM - 1, reading = LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_READ_DIR;
        const landlock_ruleset_attr rules { .handled_access_fs = all };

        if (const auto lock = (int) syscall (SYS_landlock_create_ruleset, &rules, sizeof (rules), 0); lock >= 0)
        {
            for (const auto* folder : { "/usr", "/lib", "/lib64", "/etc", "/proc", "/sys" })
            {
                const landlock_path_beneath_attr allowed { .allowed_access = reading, .parent_fd = open (folder, O_PATH | O_CLOEXEC) };
                syscall (SYS_landlock_add_rule, lock, LANDLOCK_RULE_PATH_BENEATH, &allowed, 0);
                close (allowed.parent_fd);
            }

            syscall (SYS_landlock_restrict_self, lock, 0);
            close (lock);
        }

        // The network, other programs, and what can be done to a file without the right to write there.
        constexpr unsigned refused[]
        {
            SYS_socket, SYS_io_uring_setup, SYS_execve, SYS_execveat, SYS_ptrace, SYS_process_vm_readv, SYS_process_vm_writev, SYS_pidfd_open,
            SYS_kill, SYS_tkill, SYS_tgkill, SYS_rt_sigqueueinfo, SYS_rt_tgsigqueueinfo, SYS_add_key, SYS_request_key, SYS_keyctl,
            SYS_truncate, SYS_chmod, SYS_fchmod, SYS_fchmodat, SYS_chown, SYS_lchown, SYS_fchown, SYS_fchownat, SYS_utime, SYS_utimes,
            SYS_futimesat, SYS_utimensat, SYS_setxattr, SYS_lsetxattr, SYS_fsetxattr, SYS_removexattr, SYS_lremovexattr, SYS_fremovexattr
        };
        constexpr sock_filter refuse BPF_STMT (BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EPERM);
        constexpr auto load = [] (size_t place) { return sock_filter BPF_STMT (BPF_LD | BPF_W | BPF_ABS, (__u32) place); };
        constexpr auto skipIf = [] (__u32 value, __u8 steps, __u8 stepsOtherwise = 0)
        {
            return sock_filter BPF_JUMP (BPF_JMP | BPF_JEQ | BPF_K, value, steps, stepsOtherwise);
        };

        // Programs of other kinds have other numbers for the same calls.
        std::vector<sock_filter> steps { load (offsetof (seccomp_data, arch)), skipIf (AUDIT_ARCH_X86_64, 1), refuse,
                                         load (offsetof (seccomp_data, nr)), BPF_JUMP (BPF_JMP | BPF_JGE | BPF_K, __X32_SYSCALL_BIT, 0, 1), refuse };

        for (const unsigned call : refused)
            steps.insert (steps.end(), { skipIf (call, 0, 1), refuse });

        // Each may limit itself only.
        steps.insert (steps.end(), { skipIf (SYS_prlimit64, 0, 3), load (offsetof (seccomp_data, args)), skipIf (0, 1), refuse });
        steps.push_back (BPF_STMT (BPF_RET | BPF_K, SECCOMP_RET_ALLOW));
        const sock_fprog filter { (unsigned short) steps.size(), steps.data() };
        syscall (SYS_seccomp, SECCOMP_SET_MODE_FILTER, SECCOMP_FILTER_FLAG_SPEC_ALLOW, &filter);    // without the flag some are slower
    }

    // When there is no memory left, the system ends whoever has most. A reader that has as much as another program goes first.
    static void letOthersLive()
    {
        constexpr int step = 100, highest = 1000;
        constexpr auto file = "/proc/self/oom_score_adj";
        int before = 0;
        std::ifstream (file) >> before;
        std::ofstream (file) << std::min (highest, before + step);
    }

    // A large picture needs up to 8 GB, with its file. Where the system has less it would end a program, and not always this one.
    static void limitMemory()
    {
        constexpr rlim_t gigabyte = 1 << 30, most = 8 * gigabyte, onlyReserved = 2 * gigabyte;    // by the heaps of its threads
        const rlim_t free = getFreeMemory();
        rlimit limit {};
        getrlimit (RLIMIT_DATA, &limit);
        limit.rlim_cur = std::min (limit.rlim_max, onlyReserved + (free == 0 ? most : std::min (most, free - free / 8)));
        setrlimit (RLIMIT_DATA, &limit);
    }

    void ReadingProcess::beginStep (double seconds)
    {
        const itimerval limit { {}, { (time_t) seconds, (suseconds_t) (std::fmod (seconds, 1) * 1e6) } };

        if (isOther)
            setitimer (ITIMER_PROF, &limit, nullptr);    // whose signal ends it
    }

    void ReadingProcess::endWithFile()
    {
        if (isOther)
            _exit (1);
    }

    void ReadingProcess::beginStepAt (juce::int64 place, juce::int64& furthest)
    {
        if (place > furthest + mostAtOnce)
        {
            furthest = place;
            beginStep();
        }
    }

    // False: there is no other file for it.
    bool ReadingProcess::awaitFile (const Line& line)
    {
        constexpr size_t mostMemory = 200 << 20;    // a film in HD takes less

        if (line.isReady (momentMs))
            return true;

        if (getMemoryInUse() > mostMemory)
        {
            line.giveBack (mostAtOnce);    // the next file may begin there already
            giveBackUnusedMemory();
        }

        return line.isReady (line.idleMs - momentMs);
    }

    void ReadingProcess::work (std::unique_ptr<Line> line)
    {
        struct ProgramsLog : juce::Logger
        {
            explicit ProgramsLog (const Line& l) : line (l)    { setCurrentLogger (this); }

            void logMessage (const juce::String& text) override
            {
                Message message { .kind = Message::log };
                message.setText (text);
                line.send (message, MSG_DONTWAIT);
            }

            const Line& line;
        };

        isOther = true;
        letOthersLive();

        for (const int crash : { SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGXFSZ })
            std::signal (crash, [] (int) { _exit (1); });    // without a report: the program says it

        giveUpRights();
        std::thread ([socket = line->socket]
        {
            pollfd hungUp { socket, 0, 0 };

            while (poll (&hungUp, 1, -1) <= 0)
                ;

            _exit (0);    // in the midst of its work, too
        }).detach();

        ProgramsLog log (*line);
        line->getMemory (mostAtOnce);    // grows on this side, whatever size of files the program may write
        constexpr size_t kept = 20 << 20;    // frames in HD. New memory takes as long as decoding them
        int file = none;

        for (Message message; awaitFile (*line) && line->receive (message, file) && message.kind == Message::begin;)
        {
            limitMemory();
            beginStep();
            line->send ({ .kind = Message::begun });
            const Program program (*line, message.place, message.number, file != none ? std::make_unique<LocalFile> (file) : nullptr);

            try
            {
                message.work (program);
            }
            catch (...)
            {
                program.serve<std::array<char, sizeof (message.content)>> ([failure = std::current_exception()] (auto&)
                {
                    std::rethrow_exception (failure);
                    return 0;
                });
            }

            line->giveBack (kept);
        }

        line->giveBack (0);    // the program has its end until it reads the next file
        _exit (0);
    }

    bool ReadingProcess::Program::hear (void* question, size_t bytes) const
    {
        Message message;

        if (line.early)
            message = *std::exchange (line.early, std::nullopt);
        else if (! line.receive (message))
            return false;

        if (message.kind != Message::question)
        {
            line.idleMs = std::max (momentMs, message.number);
            return false;
        }

        std::memcpy (question, message.content.data(), bytes);
        beginStep();
        return true;
    }

    // Of all its threads, since it was last asked for that
    static juce::int64 takeMicrosecondsOfWork()
    {
        static std::clock_t before = 0;
        const auto all = std::clock();
        return (all - std::exchange (before, all)) * 1'000'000 / CLOCKS_PER_SEC;
    }

    void ReadingProcess::Program::say (const void* answer, size_t bytes) const
    {
        Message message { .kind = Message::answer, .place = takeMicrosecondsOfWork(), .size = bytes };
        jassert (bytes <= message.content.size());
        std::memcpy (message.content.data(), answer, bytes);
        line.send (message);
    }

    void ReadingProcess::Program::reply (const std::function<void()>& work) const
    {
        const auto tell = [&] (Error::Kind kind, const juce::String& text)
        {
            Message message { .kind = Message::failure, .number = kind, .place = takeMicrosecondsOfWork() };
            message.setText (text);
            line.send (message);
        };

        try
        {
            work();
        }
        catch (const Error& error)
        {
            tell (error.kind, error.text());
        }
        catch (const std::bad_alloc&)
        {
            tell (Error::noMemory, "There is not enough memory.");
        }
        catch (const std::exception& error)
        {
            tell (Error::failed, juce::String::fromUTF8 (error.what()));
        }
    }

    uint8_t* ReadingProcess::Program::getRoom (size_t bytes) const    { return line.getRoom (bytes); }

    Input ReadingProcess::Program::getFile() const
    {
        class ProgramsFile : public juce::InputStream
        {
        public:
            ProgramsFile (Line& l, juce::int64 size, int numFirst) : line (l), length (size), number (numFirst) {}

            juce::int64 getTotalLength() override    { return length; }
            juce::int64 getPosition() override       { return position; }
            bool isExhausted() override              { return length >= 0 && position >= length; }

            bool setPosition (juce::int64 to) override
            {
                position = std::max<juce::int64> (0, length >= 0 ? std::min (to, length) : to);
                return position == to;
            }

            int read (void* to, int wanted) override
            {
                int done = 0;

                while (done < wanted)
                {
                    const auto passed = position - first;

                    if (passed < 0 || passed >= number)
                    {
                        if (! fetch (wanted - done))
                            break;

                        continue;
                    }

                    const auto part = (int) std::min<juce::int64> (wanted - done, number - passed);
                    std::memcpy (static_cast<char*> (to) + done, line.getMemory (mostAtOnce) + passed, (size_t) part);
                    done += part;
                    position += part;
                }

                return done;
            }

        private:
            // In order, ever more at once.
            bool fetch (int wanted)
            {
                constexpr int smallest = 1 << 16;
                ahead = position == first + number ? std::min (mostAtOnce, 2 * ahead) : smallest;

                if (line.early && line.early->kind == Message::end)
                    return false;

                Message message { .kind = Message::wantedBytes, .number = juce::jlimit (ahead, mostAtOnce, wanted), .place = position };
                line.send (message);

                while (line.receive (message) && message.kind != Message::bytes)
                    if ((line.early = message)->kind == Message::end)    // nobody waits for the frame that is decoded
                        return false;

                first = position;
                number = std::max (0, message.number);
                beginStepAt (first + number, furthest);
                return number > 0;
            }

            Line& line;
            const juce::int64 length;
            juce::int64 position = 0, first = 0, furthest = 0;
            int number, ahead = 1 << 15;
        };

        return file != nullptr ? std::move (file) : std::make_unique<ProgramsFile> (line, length, numFirst);
    }

    juce::MemoryBlock ReadingProcess::Program::readFile() const
    {
        const auto input = getFile();
        juce::MemoryBlock bytes ((size_t) std::max<juce::int64> (0, input->getTotalLength()));
        auto* const start = static_cast<char*> (bytes.getData());

        if (start == nullptr && ! bytes.isEmpty())
            throw Error (Error::noMemory, "There is not enough memory.");

        for (size_t done = 0, number = 0; done < bytes.getSize(); done += number)
            if (number = (size_t) std::max (0, input->read (start + done, (int) std::min<size_t> (1 << 30, bytes.getSize() - done))); number == 0)
                throw Error (Error::cannotOpen, "The file can't be read to its end.");

        return bytes;
    }
}
