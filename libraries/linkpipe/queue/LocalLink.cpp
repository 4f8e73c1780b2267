#include <linkpipe/queue/LocalLink.h>
#include <fstream>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

static constexpr juce::uint32 magicNumber = 0xf2b49e2c, longestBody = 10 * 1024 * 1024 - 1;
static constexpr std::size_t headSize = 8, mostUnsent = 32 << 20;

static sockaddr_in loopback (int port)
{
    return { .sin_family = AF_INET, .sin_port = htons (juce::uint16 (port)), .sin_addr = { htonl (INADDR_LOOPBACK) } };
}

// TCP doesn't tell who the peer is, but the kernel's list of sockets does. One that is closed has lost its owner and its inode.
static bool isOwnSocket (const sockaddr_in& local, const sockaddr_in& remote)
{
    const auto asListed = [] (const sockaddr_in& a) { return juce::String::formatted ("%08X:%04X", a.sin_addr.s_addr,
                                                                                      ntohs (a.sin_port)).toStdString(); };
    const auto ends = " " + asListed (local) + " " + asListed (remote) + " ";

    for (int reading = 0; reading < 3; ++reading)    // it comes piece by piece, and a line can be missed while others come and go
    {
        std::ifstream sockets ("/proc/net/tcp");

        for (std::string line; std::getline (sockets, line);)
        {
            if (line.find (ends) != std::string::npos)
            {
                auto columns = juce::StringArray::fromTokens (juce::String (line), false);
                columns.removeEmptyStrings();
                return columns[7] == juce::String (getuid()) && columns[9] != "0";
            }
        }
    }

    return false;
}

std::unique_ptr<LocalLink> LocalLink::connectTo (int port)
{
    const auto address = loopback (port);

    if (! isOwnSocket (address, {}))
        return {};

    const int handle = socket (AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const timeval patience { 0, 100000 };    // for a listener whose line is full
    setsockopt (handle, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof (patience));

    if (connect (handle, reinterpret_cast<const sockaddr*> (&address), sizeof (address)) == 0 && isOwnSocket (address, {}))
        return std::unique_ptr<LocalLink> (new LocalLink (handle));

    close (handle);
    return {};
}

LocalLink::LocalLink (int socket) : handle (socket)
{
    const int yes = 1;
    setsockopt (handle, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof (yes));

    juce::LinuxEventLoop::registerFdCallback (handle, [link = juce::WeakReference (this)] (int)
    {
        if (link != nullptr && ! link->isLost)
            link->receive();
    });
}

LocalLink::~LocalLink()
{
    if (! isLost)
        juce::LinuxEventLoop::unregisterFdCallback (handle);

    close (handle);
}

void LocalLink::send (const juce::MemoryBlock& body)
{
    for (const auto word : { juce::ByteOrder::swapIfBigEndian (magicNumber),
                             juce::ByteOrder::swapIfBigEndian (juce::uint32 (body.getSize())) })
        unsent.append (reinterpret_cast<const char*> (&word), sizeof (word));

    unsent.append (body.begin(), body.end());
    timerCallback();
}

void LocalLink::timerCallback()
{
    const auto size = ::send (handle, unsent.data(), unsent.size(), MSG_NOSIGNAL | MSG_DONTWAIT);

    if (size > 0)
        unsent.erase (0, std::size_t (size));

    if ((size < 0 && errno != EAGAIN && errno != EINTR) || unsent.size() > mostUnsent)
    {
        unsent.clear();
        shutdown (handle, SHUT_RDWR);    // the next reading reports it
    }

    if (unsent.empty())
        stopTimer();
    else if (! isTimerRunning())
        startTimer (20);
}

void LocalLink::receive()
{
    std::array<char, 65536> block;
    const auto size = recv (handle, block.data(), block.size(), MSG_DONTWAIT);

    if (size < 0 && (errno == EAGAIN || errno == EINTR))
        return;

    if (size <= 0)
    {
        isLost = true;
        juce::LinuxEventLoop::unregisterFdCallback (handle);

        if (const auto tell = onLost)
            tell();

        return;
    }

    received.append (block.data(), std::size_t (size));
    std::vector<juce::MemoryBlock> messages;
    std::size_t used = 0;

    while (received.size() - used >= headSize)
    {
        const auto* head = received.data() + used;
        const auto length = juce::ByteOrder::littleEndianInt (head + 4);
        const bool isFrame = juce::ByteOrder::littleEndianInt (head) == magicNumber && length >= 1 && length <= longestBody;

        if (isFrame && received.size() - used < headSize + length)
            break;

        if (isFrame)
            messages.emplace_back (head + headSize, length);

        used += headSize + (isFrame ? length : 0);
    }

    received.erase (0, used);
    const juce::WeakReference self (this);
    const auto tell = onMessage;

    for (auto& message : messages)
        if (self != nullptr && tell != nullptr)
            tell (message);
}

LocalLink::Listener::Listener (int port, std::function<void (std::unique_ptr<LocalLink>)> onClient)
    : handle (socket (AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0))
{
    const auto address = loopback (port);
    const int yes = 1;
    setsockopt (handle, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof (yes));

    if (bind (handle, reinterpret_cast<const sockaddr*> (&address), sizeof (address)) != 0 || listen (handle, 128) != 0)
    {
        close (std::exchange (handle, -1));
        return;
    }

    juce::LinuxEventLoop::registerFdCallback (handle, [address, onClient] (int listening)
    {
        sockaddr_in peer {};
        socklen_t size = sizeof (peer);
        const int client = accept4 (listening, reinterpret_cast<sockaddr*> (&peer), &size, SOCK_CLOEXEC);

        if (client >= 0 && isOwnSocket (peer, address))
            onClient (std::unique_ptr<LocalLink> (new LocalLink (client)));
        else if (client >= 0)
            close (client);
    });
}

LocalLink::Listener::~Listener()
{
    if (isOpen())
    {
        juce::LinuxEventLoop::unregisterFdCallback (handle);
        close (handle);
    }
}
