#include <standin/Server.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace standin
{
    using juce::int64;
    using juce::String;

    static int bindToFreePort (int& port)
    {
        const int handle = socket (AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address { .sin_family = AF_INET, .sin_addr = { htonl (INADDR_LOOPBACK) } };
        socklen_t size = sizeof (address);

        if (bind (handle, reinterpret_cast<sockaddr*> (&address), size) != 0
             || getsockname (handle, reinterpret_cast<sockaddr*> (&address), &size) != 0)
            throw std::runtime_error ("No port on the loopback address");

        port = ntohs (address.sin_port);
        return handle;
    }

    // Sharing is allowed only once the port is ours: the system then gives it to nobody who asks for any port.
    ReservedPort::ReservedPort() : handle (bindToFreePort (number))
    {
        const int yes = 1;
        setsockopt (handle, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof (yes));
    }

    ReservedPort::~ReservedPort()    { close (handle); }

    static bool covers (const String& pattern, const String& path)
    {
        return pattern.endsWithChar ('/') ? path.startsWith (pattern) : path == pattern;
    }

    template <typename Value>
    static Value longestMatch (const std::map<String, Value>& table, const String& path)
    {
        for (auto entry = table.rbegin(); entry != table.rend(); ++entry)
            if (covers (entry->first, path))
                return entry->second;

        return {};
    }

    Server::Server()
    {
        listener = bindToFreePort (port);
        ::listen (listener, 128);
        listening = std::thread ([this] { listen(); });
    }

    Server::~Server()    { stop(); }

    void Server::stop()
    {
        if (! listening.joinable())
            return;

        shutdown (listener, SHUT_RDWR);
        listening.join();
        close (listener);
        setDown (true);
        std::unique_lock locked (lock);
        changed.wait (locked, [this] { return clients.empty(); });
    }

    String Server::host() const    { return "127.0.0.1:" + String (port); }

    void Server::route (const String& path, Route route)
    {
        const std::scoped_lock locked (lock);
        routes[path] = std::move (route);
    }

    void Server::serve (const String& path, const std::string& bytes)    { route (path, [bytes] (auto&) { return Answer { bytes }; }); }

    void Server::serveFolder (const String& path, const juce::File& folder)
    {
        route (path, [=] (const Request& request)
        {
            const auto name = request.path.substring (path.length());
            const auto file = folder.getChildFile ("./" + name);
            return ! name.contains ("..") && file.existsAsFile() ? Answer { .file = file } : Answer { "Not found", 404 };
        });
    }

    void Server::setFault (const String& path, const Fault& fault)
    {
        const std::scoped_lock locked (lock);
        faults[path] = fault;
        changed.notify_all();
    }

    Fault Server::faultOf (const String& path) const    { return longestMatch (faults, path); }

    void Server::setDown (bool shouldBeDown)
    {
        const std::scoped_lock locked (lock);
        isDown = shouldBeDown;

        if (isDown)
            for (const int client : clients)
                shutdown (client, SHUT_RDWR);

        changed.notify_all();
    }

    std::vector<Request> Server::requests (const String& path) const
    {
        const std::scoped_lock locked (lock);
        std::vector<Request> found;
        std::ranges::copy_if (asked, std::back_inserter (found), [&] (auto& request) { return covers (path, request.path); });
        return found;
    }

    void Server::listen()
    {
        for (int client; (client = accept4 (listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0 || errno == EINTR || errno == ECONNABORTED;)
        {
            const std::scoped_lock locked (lock);

            if (client < 0 || isDown)
            {
                close (client);
                continue;
            }

            clients.insert (client);

            std::thread ([this, client]
            {
                converse (client);
                const std::scoped_lock leaving (lock);
                clients.erase (client);
                close (client);
                changed.notify_all();
            }).detach();
        }
    }

    static bool sendAll (int client, std::string_view bytes)
    {
        while (! bytes.empty())
        {
            const auto size = ::send (client, bytes.data(), bytes.size(), MSG_NOSIGNAL);

            if (size <= 0)
                return false;

            bytes.remove_prefix (std::size_t (size));
        }

        return true;
    }

    void Server::converse (int client)
    {
        std::string received;
        std::vector<char> block (1 << 16);

        for (ssize_t size; (size = recv (client, block.data(), block.size(), 0)) > 0;)
            if (const auto request = Request::parse (received.append (block.data(), std::size_t (size))))
                return send (client, *request, answer (*request));
    }

    Answer Server::answer (const Request& request)
    {
        std::unique_lock locked (lock);
        asked.push_back (request);
        const auto route = longestMatch (routes, request.path);
        const int status = faultOf (request.path).status;
        locked.unlock();

        if (status != 0 || route == nullptr)
            return { "<html><body>Something went wrong.</body></html>", status != 0 ? status : 404 };

        const std::scoped_lock alone (routing);
        return route (request);
    }

    void Server::send (int client, const Request& request, const Answer& answer)
    {
        std::unique_lock locked (lock);
        const auto fault = faultOf (request.path);
        locked.unlock();

        const bool isFile = answer.file.existsAsFile();
        const auto in = isFile ? std::unique_ptr<juce::InputStream> (std::make_unique<juce::FileInputStream> (answer.file))
                               : std::make_unique<juce::MemoryInputStream> (answer.body.data(), answer.body.size(), false);
        const int64 total = in->getTotalLength();
        int64 last = total;
        const auto version = isFile ? juce::uint64 (answer.file.getLastModificationTime().toMilliseconds())
                                    : std::hash<std::string>() (answer.body);
        const auto tag = (String (version) + "-" + String (total)).quoted();

        int status = answer.status;
        int64 position = 0;
        String head = "Connection: close\r\nETag: " + tag + "\r\n";

        if (const auto range = request.headers["Range"]; status == 200 && range.isNotEmpty() && ! fault.noRanges
                                                          && request.headers.getValue ("If-Range", tag) == tag)
        {
            position = juce::jmin (total, range.fromFirstOccurrenceOf ("=", false, false).getLargeIntValue());
            status = position < total ? 206 : 416;
            last = fault.mostAtOnce < 0 ? total : juce::jmin (total, position + fault.mostAtOnce);
            head << "Content-Range: bytes " << (position < total ? String (position) + "-" + String (last - 1) : "*") << "/"
                 << (fault.hidesWhole && position < total ? String ("*") : String (total)) << "\r\n";
        }

        if (fault.inChunks)
            head << "Transfer-Encoding: chunked\r\n";
        else if (! fault.noLength)
            head << "Content-Length: " << last - position + answer.missing << "\r\n";

        if (answer.encoding.isNotEmpty())
            head << "Content-Encoding: " << answer.encoding << "\r\n";

        if (answer.location.isNotEmpty())
            head << "Location: " << answer.location << "\r\n";

        if (! sendAll (client, ("HTTP/1.1 " + String (status) + (status < 300 ? " OK\r\n" : " Not so\r\n") + head + "\r\n").toStdString())
             || request.method == "HEAD")
            return;

        std::vector<char> block (1 << 16);
        in->setPosition (position);

        while (position < last && (fault.cutAt < 0 || position < fault.cutAt))
        {
            auto end = juce::jmin (last, position + int64 (block.size()), fault.cutAt < 0 ? last : fault.cutAt);
            locked.lock();
            changed.wait (locked, [&] { const auto at = faultOf (request.path).holdAt; return isDown || at < 0 || position < at; });

            if (const auto at = faultOf (request.path).holdAt; at > position)
                end = juce::jmin (end, at);

            locked.unlock();
            const int size = in->read (block.data(), int (end - position));

            const auto before = fault.inChunks ? String::toHexString (size).toStdString() + "\r\n" : std::string();
            const std::string_view after (fault.inChunks ? "\r\n" : "");

            if (size <= 0 || ! sendAll (client, before) || ! sendAll (client, { block.data(), std::size_t (size) })
                 || ! sendAll (client, after))
                return;

            position += size;
        }

        if (fault.inChunks && position >= last)
            sendAll (client, "0\r\n\r\n");
    }
}
