#include <platform/desktop/Programs.h>
#include <platform/InPlace.h>
#include <platform/ProcessLock.h>
#include <platform/UnfinishedFile.h>
#include <platform/ZeroEnded.h>
#include <platform/desktop/Machines.h>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <random>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;
    using juce::StringArray;

    // Whoever holds the lock on this file of the library is the running program. The kernel frees it with the process. Nobody but the user
    // can read how to reach it there.
    static File lockFile (Program program)
    {
        return Folders::maker().getChildFile ("." + Programs::bundle (program).upToLastOccurrenceOf (".app", false, false) + ".lock");
    }

    class Handle
    {
    public:
        explicit Handle (int h) : handle (h) {}
        Handle (Handle&& other) : handle (std::exchange (other.handle, -1)) {}
        ~Handle()                      { close(); }

        bool isOpen() const            { return handle >= 0; }
        int get() const                { return handle; }

        void close()
        {
            if (isOpen())
                ::close (std::exchange (handle, -1));
        }

        void take (Handle&& other)
        {
            close();
            handle = std::exchange (other.handle, -1);
        }

        // Any user may connect to an abstract name.
        bool peerIsThisUser() const    { return ownPeerProcess().has_value(); }

        std::optional<pid_t> ownPeerProcess() const
        {
            ucred peer {};
            socklen_t size = sizeof (peer);
            return getsockopt (handle, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == getuid()
                       ? std::optional (peer.pid) : std::nullopt;
        }

    private:
        int handle;
    };

    struct Address
    {
        explicit Address (const String& name)
        {
            name.copyToUTF8 (socket.sun_path + 1, sizeof (socket.sun_path) - 1);
            length = socklen_t (offsetof (sockaddr_un, sun_path) + 1 + name.getNumBytesAsUTF8());
        }

        const sockaddr* get() const    { return reinterpret_cast<const sockaddr*> (&socket); }

        sockaddr_un socket { AF_UNIX, {} };
        socklen_t length = 0;
    };

    // A container can have a network of its own, in which nobody from outside is heard.
    static String thisNetwork()
    {
        std::error_code error;
        return std::filesystem::read_symlink ("/proc/self/ns/net", error).string();
    }

    // ":0" for ":0.1" too, which is another screen of the same. A home can be that of several machines, and each has such a display. What
    // runs there with root's rights hears nobody else. A machine's name can change while the program runs.
    static String currentDisplay()
    {
        const auto display = juce::SystemStats::getEnvironmentVariable ("DISPLAY", {});
        const auto host = display.upToLastOccurrenceOf (":", true, false);
        const auto number = display.substring (host.length()).upToFirstOccurrenceOf (".", false, false);
        return String (thisBoot()) + "/" + thisNetwork() + "/" + String (getuid()) + " " + host + number;
    }

    static String machineAndUserOf (const String& display)    { return display.upToFirstOccurrenceOf (" ", false, false); }

    static Handle newSocket (int flags = 0)    { return Handle (::socket (AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC | flags, 0)); }
    static Handle lock (-1), listener (-1);
    static Programs::Contact own;
    static bool hasGivenUp = false;
    constexpr int patience = 60;    // seconds for which a launch waits for a program that is busy, or ending on a slow drive

    static String drawSecret()
    {
        std::random_device random;    // the toolkit's numbers can be told from those before
        String secret;

        for (int i = 0; i < 4; ++i)
            secret << String::toHexString (int (random())).paddedLeft ('0', 8);

        return secret;
    }

    struct ProcessState
    {
        explicit ProcessState (const String& number)
        {
            std::ifstream in ("/proc/" + number.toStdString() + "/stat");
            std::string text;
            std::getline (in, text);
            const auto fields = StringArray::fromTokens (String (text).fromLastOccurrenceOf (") ", false, false), false);
            constexpr int state = 0, threads = 17, begin = 19;
            isStuck = fields[state] == "Z" && fields[threads].getIntValue() > 1;
            mark = number + " " + fields[begin];
        }

        bool isStuck;    // killed, but one of its threads waits in the kernel for a drive that has fallen silent
        String mark;     // which no other process of this machine has
    };

    // Each text ends in a line break: what a longer note has left behind doesn't count. Whoever lets go of the lock takes his process off it.
    static bool writeContact (bool isReleased = false)
    {
        const auto process = isReleased ? String() : ProcessState (String (getpid())).mark;
        const auto text = own.socket + "\n" + own.secret + "\n" + own.display + "\n" + String (own.port) + "\n" + process + "\n";
        const auto size = text.getNumBytesAsUTF8();
        return fchmod (lock.get(), 0600) == 0 && pwrite (lock.get(), text.toRawUTF8(), size, 0) == ssize_t (size);
    }

    static StringArray readNote (Program program)    { return StringArray::fromLines (lockFile (program).loadFileAsString()); }

    static Programs::Contact readContact (Program program)
    {
        const auto lines = readNote (program);
        return { lines[0], lines[1], lines[2], lines[3].getIntValue() };
    }

    // It holds the lock until the drive answers.
    static bool isStuck (Program program)
    {
        const auto lines = readNote (program);
        const ProcessState process (lines[4].upToFirstOccurrenceOf (" ", false, false));
        return process.isStuck && process.mark == lines[4] && machineAndUserOf (lines[2]) == machineAndUserOf (currentDisplay());
    }

    // What a start with sudo makes is for the owner of the folder: he couldn't lock it otherwise. Earlier versions left such files. A link
    // of his could lead to one of root's.
    static Handle openLock (const File& file)
    {
        const auto* path = file.getFullPathName().toRawUTF8();
        const auto open = [&] (int flags) { return Handle (::open (path, O_RDWR | O_NOFOLLOW | O_CLOEXEC | flags, 0600)); };
        auto handle = open (0);

        if (struct stat lock {}; ! handle.isOpen() && lstat (path, &lock) == 0 && (lock.st_uid == 0 || S_ISLNK (lock.st_mode)))
            inPlace::remove (file);

        if (handle.isOpen())
            return handle;

        handle.take (open (O_CREAT | O_EXCL));

        if (! handle.isOpen())    // another start was quicker
            return open (0);

        if (struct stat folder {}; geteuid() == 0 && stat (file.getParentDirectory().getFullPathName().toRawUTF8(), &folder) == 0)
            std::ignore = fchown (handle.get(), folder.st_uid, folder.st_gid);

        return handle;
    }

    // Several starts can find it so, and only one may lay a new file there.
    static bool takeFromStuck (Program program, Handle& file)
    {
        struct stat held {}, there {};
        const auto place = lockFile (program);

        if (! isStuck (program) || flock (file.get(), LOCK_EX | LOCK_NB) != 0 || fstat (file.get(), &held) != 0
             || stat (place.getFullPathName().toRawUTF8(), &there) != 0 || held.st_ino != there.st_ino || ! inPlace::remove (place))
            return false;

        auto fresh = openLock (place);
        const bool isTaken = fresh.isOpen() && processLock::take (fresh.get());
        file.take (std::move (fresh));
        return isTaken;
    }

    static bool listen (Program program)
    {
        auto file = openLock (lockFile (program));

        if (file.isOpen() && ! processLock::take (file.get()) && ! takeFromStuck (program, file))
            return false;

        // Without a lock, as in a home that is read-only, the program runs all the same.
        auto socket = newSocket (SOCK_NONBLOCK);
        own = { "tessary/" + juce::Uuid().toString(), drawSecret(), currentDisplay() };
        const Address address (own.socket);
        lock.take (std::move (file));

        if (! socket.isOpen() || bind (socket.get(), address.get(), address.length) != 0 || ::listen (socket.get(), 64) != 0
             || ! writeContact())
            juce::Logger::writeToLog ("Later launches can't be heard: " + String (strerror (errno)));

        listener.take (std::move (socket));
        return true;
    }

    static Handle connectTo (const Programs::Contact& contact, int flags = 0)
    {
        const Address address (contact.socket);
        auto socket = newSocket (flags);

        if (! socket.isOpen() || connect (socket.get(), address.get(), address.length) != 0 || ! socket.peerIsThisUser())
            socket.close();

        return socket;
    }

    // One packet: the secret, and an unnamed file with the arguments. So they arrive whole, however many they are.
    struct Packet
    {
        Packet (char* text, std::size_t size) : part { text, size }
        {
            message.msg_iov = &part;
            message.msg_iovlen = 1;
            message.msg_control = control;
            message.msg_controllen = CMSG_LEN (sizeof (int));    // never more than one file
        }

        iovec part;
        alignas (cmsghdr) char control[CMSG_SPACE (sizeof (int))] {};
        msghdr message {};
    };

    static bool say (const Handle& socket, const String& secret, const Handle& file)
    {
        auto text = secret.toStdString();
        Packet packet (text.data(), text.size());
        auto* attached = CMSG_FIRSTHDR (&packet.message);
        attached->cmsg_level = SOL_SOCKET;
        attached->cmsg_type = SCM_RIGHTS;
        attached->cmsg_len = CMSG_LEN (sizeof (int));
        const int handle = file.get();
        std::memcpy (CMSG_DATA (attached), &handle, sizeof (handle));
        return sendmsg (socket.get(), &packet.message, MSG_NOSIGNAL) == ssize_t (text.size());
    }

    static std::optional<StringArray> hear (const Handle& socket)
    {
        std::array<char, 64> text;
        Packet packet (text.data(), text.size());
        const auto size = recvmsg (socket.get(), &packet.message, MSG_DONTWAIT | MSG_CMSG_CLOEXEC);
        const auto* attached = size > 0 ? CMSG_FIRSTHDR (&packet.message) : nullptr;

        if (attached == nullptr || attached->cmsg_type != SCM_RIGHTS)
            return {};

        int handle = -1;
        std::memcpy (&handle, CMSG_DATA (attached), sizeof (handle));
        const Handle file (handle);

        if (String::fromUTF8 (text.data(), int (size)) != own.secret)
            return {};

        return readZeroEnded (inPlace::behindHandle (handle));
    }

    // False: the running program went without having taken them.
    static bool handOver (Program program, const std::string& arguments)
    {
        const auto contact = readContact (program);
        const auto socket = connectTo (contact);
        const Handle file (memfd_create ("arguments", MFD_CLOEXEC));

        if (! socket.isOpen() || ! UnfinishedFile::writeAll (file.get(), arguments.data(), arguments.size())
             || ! say (socket, contact.secret, file))
            return false;

        const timeval wait { patience, 0 };
        setsockopt (socket.get(), SOL_SOCKET, SO_RCVTIMEO, &wait, sizeof (wait));
        char taken = 0;
        const auto answer = recv (socket.get(), &taken, 1, 0);
        hasGivenUp = answer < 0 && errno == EAGAIN;
        return answer > 0 || hasGivenUp;    // one that is busy reads them later
    }

    bool SingleInstance::claim (Program program, const StringArray& arguments)
    {
        StringArray absolute;

        for (auto& argument : arguments)    // the running instance has another working folder, with another file of that name
        {
            const auto file = File::getCurrentWorkingDirectory().getChildFile (argument);
            const bool isMissing = file.getFileExtension().isNotEmpty() && ! argument.startsWithChar ('-') && ! argument.contains ("://");
            absolute.add (argument.isNotEmpty() && (file.exists() || isMissing) ? file.getFullPathName() : argument);
        }

        // The one that holds the lock may be starting or ending just now, so both are tried for a while.
        constexpr juce::uint32 second = 1000;
        const auto begun = juce::Time::getMillisecondCounter();
        const auto elapsed = [&] { return juce::Time::getMillisecondCounter() - begun; };

        for (; elapsed() < patience * second; juce::Thread::sleep (20))
        {
            if (listen (program))
                return true;

            if (handOver (program, joinZeroEnded (absolute)))
                return false;

            // Nobody hears it there. At first the note may be that of the program before.
            if (elapsed() > 2 * second && machineAndUserOf (readContact (program).display) != machineAndUserOf (currentDisplay()))
                return false;
        }

        hasGivenUp = true;
        return false;
    }

    bool SingleInstance::isUnanswered()    { return hasGivenUp; }

    bool Programs::isRunning (Program program)
    {
        const Handle file (open (lockFile (program).getFullPathName().toRawUTF8(), O_RDWR | O_CLOEXEC));
        return file.isOpen() && processLock::isHeld (file.get()) && ! isStuck (program);
    }

    bool Programs::hasEnded (Program program, int longestSeconds)
    {
        for (int tenths = 10 * longestSeconds; tenths > 0 && isRunning (program); --tenths)
            juce::Thread::sleep (100);

        return ! isRunning (program);
    }

    std::optional<Programs::Contact> Programs::contact (Program program)
    {
        return isRunning (program) ? std::optional (readContact (program)) : std::nullopt;
    }

    bool Programs::isOnOtherScreen (Program program)
    {
        const auto running = contact (program);
        return running && running->display != currentDisplay();
    }

    bool Programs::askToEnd (Program program)
    {
        const auto socket = connectTo (readContact (program), SOCK_NONBLOCK);
        const auto process = socket.isOpen() ? socket.ownPeerProcess().value_or (0) : 0;
        return process > 0 && kill (process, SIGTERM) == 0;
    }

    static bool isHeard = false;

    // Those who have connected and said nothing yet. Nobody waits for them, and there are never many.
    static std::deque<std::shared_ptr<Handle>> callers;

    static std::shared_ptr<Handle> takeCaller (int socket)
    {
        const auto place = std::ranges::find (callers, socket, [] (auto& caller) { return caller->get(); });
        const auto caller = *place;
        callers.erase (place);
        juce::LinuxEventLoop::unregisterFdCallback (socket);
        return caller;
    }

    void SingleInstance::onLaunch (std::function<void (const Launch&)> callback)
    {
        jassert (listener.isOpen() && ! isHeard);
        isHeard = true;

        const auto hearCaller = [callback = std::move (callback)] (int socket)
        {
            const auto caller = takeCaller (socket);

            // Posted, because what is launched may open a modal dialog, and that would keep the sockets from being served.
            if (const auto arguments = hear (*caller))
                juce::MessageManager::callAsync ([callback, arguments, caller]
                {
                    callback ({ *arguments, [caller] { send (caller->get(), "", 1, MSG_NOSIGNAL); } });
                });
        };

        juce::LinuxEventLoop::registerFdCallback (listener.get(), [hearCaller] (int)
        {
            constexpr std::size_t mostCallers = 16;
            const auto caller = std::make_shared<Handle> (accept4 (listener.get(), nullptr, nullptr, SOCK_CLOEXEC));

            if (! caller->isOpen() || ! caller->peerIsThisUser())
                return;

            if (callers.size() == mostCallers)
                takeCaller (callers.front()->get());

            callers.push_back (caller);
            juce::LinuxEventLoop::registerFdCallback (caller->get(), hearCaller);
        });
    }

    String SingleInstance::secret()    { return own.secret; }

    bool SingleInstance::servesAt (int port)
    {
        own.port = port;
        return writeContact();
    }

    void SingleInstance::release()
    {
        if (std::exchange (isHeard, false))
            juce::LinuxEventLoop::unregisterFdCallback (listener.get());

        while (! callers.empty())
            takeCaller (callers.front()->get());

        if (lock.isOpen())
            writeContact (true);

        listener.close();
        lock.close();
    }
}
