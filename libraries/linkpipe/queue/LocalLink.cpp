/*
 * Carries framed messages between two processes over a loopback socket, driven by JUCE's event
 * loop and a timer instead of waiting. What is sent gathers in unsent, from which timerCallback()
 * writes as much as the socket takes; receive() gathers bytes in received and cuts whole frames
 * from them for onMessage. A failed write only shuts the socket down, so that the loss is told
 * from receive() through lose(). The Listener keeps new links as strangers until their first
 * message equals the secret, and then hands them to onClient.
 */
#include <linkpipe/queue/LocalLink.h>
#include <fstream>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

static constexpr juce::uint32 magicNumber = 0xf2b49e2c;
// A head is two 32-bit words, the magic number and the length of the body.
static constexpr std::size_t headSize = 8, mostUnsent = 32 << 20;

static sockaddr_in loopback (int port)
{
    return { .sin_family = AF_INET, .sin_port = htons (juce::uint16 (port)), .sin_addr = { htonl (INADDR_LOOPBACK) } };
}

// TCP doesn't tell whose program listens, but the kernel's list of sockets does. One that is closed has lost its owner and its inode.
static bool isListenerOwn (const sockaddr_in& address)
{
    // The kernel prints the address as the number it is in memory and the port in host order, so
    // on a little-endian machine port 8080 gives " 0100007F:1F90 00000000:0000 ". The remote end
    // of zeros picks listening sockets.
    const auto ends = juce::String::formatted (" %08X:%04X 00000000:0000 ", address.sin_addr.s_addr,
                                               ntohs (address.sin_port)).toStdString();

    for (int reading = 0; reading < 3; ++reading)    // it comes piece by piece, and a line can be missed while others come and go
    {
        std::ifstream sockets ("/proc/net/tcp");

        for (std::string line; std::getline (sockets, line);)
        {
            if (line.find (ends) != std::string::npos)
            {
                // Runs of blanks leave empty tokens, which would shift the columns: 7 is the
                // user's id, 9 the inode.
                auto columns = juce::StringArray::fromTokens (juce::String (line), false);
                columns.removeEmptyStrings();
                return columns[7] == juce::String (getuid()) && columns[9] != "0";
            }
        }
    }

    return false;
}

std::unique_ptr<LocalLink> LocalLink::connectTo (int port, const juce::String& secret)
{
    const auto address = loopback (port);

    if (! isListenerOwn (address))
        return {};

    const int handle = socket (AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const timeval patience { 0, 100000 };    // for a listener whose line is full
    setsockopt (handle, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof (patience));

    // The listener can have changed since the first look, so its owner is checked again before the
    // secret goes out.
    if (connect (handle, reinterpret_cast<const sockaddr*> (&address), sizeof (address)) != 0 || ! isListenerOwn (address))
    {
        close (handle);
        return {};
    }

    std::unique_ptr<LocalLink> link (new LocalLink (handle));

    if (secret.isNotEmpty())
        link->send ({ secret.toRawUTF8(), secret.getNumBytesAsUTF8() });

    return link;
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

// The body mustn't be empty: receive() at the other end takes a length of 0 for no frame. The
// first try to write is made at once.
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

    // lose() isn't called here, so onLost, which may delete the link, never runs inside a caller's
    // send().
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
        return lose();

    received.append (block.data(), std::size_t (size));
    // A handler may delete the link, so the loop asks before it touches received again.
    const juce::WeakReference self (this);

    while (self != nullptr && received.size() >= headSize)
    {
        const auto length = juce::ByteOrder::littleEndianInt (received.data() + 4);

        // The length is judged before its body is awaited, so received doesn't grow towards a
        // length that isn't allowed.
        if (juce::ByteOrder::littleEndianInt (received.data()) != magicNumber || length < 1 || length > longestBody)
            return lose();

        if (received.size() < headSize + length)
            return;

        const juce::MemoryBlock message (received.data() + headSize, length);
        received.erase (0, headSize + length);

        // A copy is called, because hear() clears onMessage while it runs.
        if (const auto tell = onMessage)
            tell (message);
    }
}

void LocalLink::lose()
{
    isLost = true;
    juce::LinuxEventLoop::unregisterFdCallback (handle);

    // This comes last, and from a copy, since the handler may delete the link.
    if (const auto tell = onLost)
        tell();
}

//---- Who may connect

LocalLink::Listener::Listener (const juce::String& toBeSaid, std::function<void (std::unique_ptr<LocalLink>)> toTell)
    : secret (toBeSaid), onClient (std::move (toTell)), handle (socket (AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0))
{
    jassert (secret.isNotEmpty());
    auto address = loopback (0);
    socklen_t size = sizeof (address);

    // Port 0 lets the kernel choose, and getsockname() tells which it took. If a step fails, port
    // stays 0 and nothing is registered.
    if (bind (handle, reinterpret_cast<const sockaddr*> (&address), size) == 0 && listen (handle, 128) == 0
         && getsockname (handle, reinterpret_cast<sockaddr*> (&address), &size) == 0)
    {
        port = ntohs (address.sin_port);
        juce::LinuxEventLoop::registerFdCallback (handle, [this] (int) { accept(); });
    }
}

LocalLink::Listener::~Listener()
{
    if (port != 0)
        juce::LinuxEventLoop::unregisterFdCallback (handle);

    close (handle);
}

// A program that connects and says nothing stays until others come.
void LocalLink::Listener::accept()
{
    constexpr std::size_t mostStrangers = 16;
    const int client = accept4 (handle, nullptr, nullptr, SOCK_CLOEXEC);

    if (client < 0)
        return;

    auto& stranger = *strangers.emplace_back (new LocalLink (client));
    // A stranger can't announce more than the secret has: with one of 20 bytes, a length of 21
    // ends the link.
    stranger.longestBody = juce::uint32 (secret.getNumBytesAsUTF8());
    stranger.onMessage = [this, &stranger] (auto& message) { hear (stranger, message); };
    stranger.onLost = [this, &stranger] { take (stranger); };

    if (strangers.size() > mostStrangers)
        strangers.pop_front();
}

void LocalLink::Listener::hear (const LocalLink& stranger, const juce::MemoryBlock& message)
{
    // Taken out first, so a wrong message destroys the link on return: there is one try.
    auto link = take (stranger);

    if (! message.matches (secret.toRawUTF8(), secret.getNumBytesAsUTF8()))
        return;

    link->longestBody = LocalLink::longestMessage;
    link->onMessage = nullptr;
    link->onLost = nullptr;
    onClient (std::move (link));
}

std::unique_ptr<LocalLink> LocalLink::Listener::take (const LocalLink& stranger)
{
    const auto place = std::ranges::find (strangers, &stranger, &std::unique_ptr<LocalLink>::get);
    auto link = std::move (*place);
    strangers.erase (place);
    return link;
}
