#include <platform/desktop/Programs.h>
#include <csignal>
#include <fstream>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;
    using juce::StringArray;

    // The listening socket has an abstract name: no file is left over, and the kernel frees it with the process.
    struct Address
    {
        explicit Address (Program program)
        {
            const auto library = Folders::maker().getFullPathName();    // another home has its own library
            const auto name = "tessary/" + Programs::bundle (program) + "/" + String (getuid()) + "/" + String::toHexString (library.hashCode64());
            name.copyToUTF8 (socket.sun_path + 1, sizeof (socket.sun_path) - 1);
            length = socklen_t (offsetof (sockaddr_un, sun_path) + 1 + name.getNumBytesAsUTF8());
        }

        const sockaddr* get() const    { return reinterpret_cast<const sockaddr*> (&socket); }

        sockaddr_un socket { AF_UNIX, {} };
        socklen_t length = 0;
    };

    class Socket
    {
    public:
        explicit Socket (int h) : handle (h) {}
        Socket (Socket&& other) : handle (std::exchange (other.handle, -1)) {}
        ~Socket()                      { close(); }

        bool isOpen() const            { return handle >= 0; }
        int get() const                { return handle; }

        void close()
        {
            if (isOpen())
                ::close (std::exchange (handle, -1));
        }

        void take (Socket&& other)
        {
            close();
            handle = std::exchange (other.handle, -1);
        }

        // Any user may connect to an abstract name, or take it first.
        bool peerIsThisUser() const    { return ownPeerProcess().has_value(); }

        std::optional<pid_t> ownPeerProcess() const
        {
            ucred peer {};
            socklen_t size = sizeof (peer);
            return getsockopt (handle, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == getuid() ? std::optional (peer.pid) : std::nullopt;
        }

    private:
        int handle;
    };

    static Socket newSocket (int flags = 0)    { return Socket (::socket (AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC | flags, 0)); }
    static Socket listener (-1);
    constexpr std::size_t longestMessage = 1 << 17;
    static const String betweenArguments = String::charToString (0x1F);    // which no path holds by accident

    static bool listen (const Address& address)
    {
        auto socket = newSocket (SOCK_NONBLOCK);

        if (! socket.isOpen() || bind (socket.get(), address.get(), address.length) != 0 || ::listen (socket.get(), 64) != 0)
            return false;

        listener.take (std::move (socket));
        return true;
    }

    static bool handOver (const Address& address, const String& arguments)
    {
        const auto socket = newSocket();
        const auto size = arguments.getNumBytesAsUTF8() + 1;    // with the zero byte, so that "no arguments" is a message too

        return socket.isOpen() && connect (socket.get(), address.get(), address.length) == 0 && socket.peerIsThisUser()
            && send (socket.get(), arguments.toRawUTF8(), size, MSG_NOSIGNAL) == ssize_t (size);
    }

    bool SingleInstance::claim (Program program, const StringArray& arguments)
    {
        const Address address (program);
        StringArray absolute;

        for (auto& argument : arguments)    // the running instance has another working folder
        {
            const auto file = File::getCurrentWorkingDirectory().getChildFile (argument);
            absolute.add (argument.isNotEmpty() && file.exists() ? file.getFullPathName() : argument);
        }

        // The one that holds the name may be ending just now, so both are tried for a while.
        for (int attempt = 0; attempt < 50; ++attempt)
        {
            if (listen (address))
                return true;

            if (handOver (address, absolute.joinIntoString (betweenArguments)))
                return false;

            juce::Thread::sleep (20);
        }

        return true;    // better two instances than none
    }

    // Looked up in the kernel's list: connections would pile up before a program that is too busy to take them.
    bool Programs::isRunning (Program program)
    {
        const auto name = std::string (" @") + (Address (program).socket.sun_path + 1);
        std::ifstream sockets ("/proc/net/unix");

        for (std::string line; std::getline (sockets, line);)
            if (line.ends_with (name))
                return true;

        return false;
    }

    bool Programs::askToEnd (Program program)
    {
        const Address address (program);
        const auto socket = newSocket (SOCK_NONBLOCK);
        const auto process = socket.isOpen() && connect (socket.get(), address.get(), address.length) == 0 ? socket.ownPeerProcess().value_or (0) : 0;
        return process > 0 && kill (process, SIGTERM) == 0;
    }

    static std::optional<String> receive()
    {
        const Socket sender (accept4 (listener.get(), nullptr, nullptr, SOCK_CLOEXEC));

        if (! sender.isOpen() || ! sender.peerIsThisUser())
            return {};

        // It connects a moment before it sends.
        const timeval patience { 1, 0 };
        setsockopt (sender.get(), SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof (patience));

        std::vector<char> text (longestMessage);
        const auto size = recv (sender.get(), text.data(), text.size(), 0);
        return size > 0 ? std::optional (String::fromUTF8 (text.data(), int (size) - 1)) : std::nullopt;
    }

    static bool isHeard = false;

    void SingleInstance::onLaunch (std::function<void (const StringArray&)> callback)
    {
        jassert (listener.isOpen() && ! isHeard);
        isHeard = true;

        // Posted, because what is launched may open a modal dialog, and that would keep this socket from being served.
        juce::LinuxEventLoop::registerFdCallback (listener.get(), [callback = std::move (callback)] (int)
        {
            if (const auto arguments = receive())
                juce::MessageManager::callAsync ([callback, arguments = StringArray::fromTokens (*arguments, betweenArguments, {})] { callback (arguments); });
        });
    }

    void SingleInstance::release()
    {
        if (std::exchange (isHeard, false))
            juce::LinuxEventLoop::unregisterFdCallback (listener.get());

        listener.close();
    }
}
