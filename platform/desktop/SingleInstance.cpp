#include <platform/desktop/Programs.h>
#include <platform/ProcessLock.h>
#include <csignal>
#include <fcntl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;
    using juce::StringArray;

    // Whoever holds the lock on this file of the library is the running program. The kernel frees it with the process. The file names the
    // socket at which later launches are heard: an abstract one that nobody can take first, as it is chosen anew each time.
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

    static Handle newSocket (int flags = 0)    { return Handle (::socket (AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC | flags, 0)); }
    static Handle lock (-1), listener (-1);
    constexpr std::size_t longestMessage = 1 << 17;
    constexpr int patience = 60;    // seconds for which a launch waits for a program that is busy, or ending on a slow drive
    static const String betweenArguments = String::charToString (0x1F);    // which no path holds by accident

    static bool listen (Program program)
    {
        Handle file (open (lockFile (program).getFullPathName().toRawUTF8(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));

        if (file.isOpen() && ! processLock::take (file.get()))
            return false;

        // Without a lock, as in a home that is read-only, the program runs all the same.
        auto socket = newSocket (SOCK_NONBLOCK);
        const auto name = "tessary/" + juce::Uuid().toString();
        const Address address (name);

        if (! socket.isOpen() || bind (socket.get(), address.get(), address.length) != 0 || ::listen (socket.get(), 64) != 0
             || (file.isOpen() && pwrite (file.get(), name.toRawUTF8(), name.getNumBytesAsUTF8(), 0) < 0))
            juce::Logger::writeToLog ("Later launches can't be heard: " + String (strerror (errno)));

        lock.take (std::move (file));
        listener.take (std::move (socket));
        return true;
    }

    static Handle connectTo (Program program, int flags = 0)
    {
        const Address address (lockFile (program).loadFileAsString());
        auto socket = newSocket (flags);

        if (! socket.isOpen() || connect (socket.get(), address.get(), address.length) != 0 || ! socket.peerIsThisUser())
            socket.close();

        return socket;
    }

    // False: the running program went without having taken them.
    static bool handOver (Program program, const String& arguments)
    {
        const auto socket = connectTo (program);
        const auto size = arguments.getNumBytesAsUTF8() + 1;    // with the zero byte, so that "no arguments" is a message too

        if (! socket.isOpen() || send (socket.get(), arguments.toRawUTF8(), size, MSG_NOSIGNAL) != ssize_t (size))
            return false;

        const timeval wait { patience, 0 };
        setsockopt (socket.get(), SOL_SOCKET, SO_RCVTIMEO, &wait, sizeof (wait));
        char taken = 0;
        const auto answer = recv (socket.get(), &taken, 1, 0);
        return answer > 0 || (answer < 0 && errno == EAGAIN);    // one that is busy reads them later
    }

    bool SingleInstance::claim (Program program, const StringArray& arguments)
    {
        StringArray absolute;

        for (auto& argument : arguments)    // the running instance has another working folder
        {
            const auto file = File::getCurrentWorkingDirectory().getChildFile (argument);
            absolute.add (argument.isNotEmpty() && file.exists() ? file.getFullPathName() : argument);
        }

        // The one that holds the lock may be starting or ending just now, so both are tried for a while.
        for (const auto end = juce::Time::getMillisecondCounter()
             + 1000 * patience; juce::Time::getMillisecondCounter() < end; juce::Thread::sleep (20))
        {
            if (listen (program))
                return true;

            if (handOver (program, absolute.joinIntoString (betweenArguments)))
                return false;
        }

        return false;
    }

    bool Programs::isRunning (Program program)
    {
        const Handle file (open (lockFile (program).getFullPathName().toRawUTF8(), O_RDWR | O_CLOEXEC));
        return file.isOpen() && processLock::isHeld (file.get());
    }

    bool Programs::askToEnd (Program program)
    {
        const auto socket = connectTo (program, SOCK_NONBLOCK);
        const auto process = socket.isOpen() ? socket.ownPeerProcess().value_or (0) : 0;
        return process > 0 && kill (process, SIGTERM) == 0;
    }

    static std::optional<SingleInstance::Launch> receive()
    {
        const auto sender = std::make_shared<Handle> (accept4 (listener.get(), nullptr, nullptr, SOCK_CLOEXEC));

        if (! sender->isOpen() || ! sender->peerIsThisUser())
            return {};

        // It connects a moment before it sends.
        const timeval wait { 1, 0 };
        setsockopt (sender->get(), SOL_SOCKET, SO_RCVTIMEO, &wait, sizeof (wait));

        std::vector<char> text (longestMessage);
        const auto size = recv (sender->get(), text.data(), text.size(), 0);

        if (size <= 0)
            return {};

        const auto arguments = StringArray::fromTokens (String::fromUTF8 (text.data(), int (size) - 1), betweenArguments, {});
        return SingleInstance::Launch { arguments, [sender] { send (sender->get(), "", 1, MSG_NOSIGNAL); } };
    }

    static bool isHeard = false;

    void SingleInstance::onLaunch (std::function<void (const Launch&)> callback)
    {
        jassert (listener.isOpen() && ! isHeard);
        isHeard = true;

        // Posted, because what is launched may open a modal dialog, and that would keep this socket from being served.
        juce::LinuxEventLoop::registerFdCallback (listener.get(), [callback = std::move (callback)] (int)
        {
            if (const auto launch = receive())
                juce::MessageManager::callAsync ([callback, launch] { callback (*launch); });
        });
    }

    void SingleInstance::release()
    {
        if (std::exchange (isHeard, false))
            juce::LinuxEventLoop::unregisterFdCallback (listener.get());

        listener.close();
        lock.close();
    }
}
