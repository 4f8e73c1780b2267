#include <platform/desktop/System.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <linux/ethtool.h>
#include <linux/sockios.h>
#include <net/if.h>
#include <netdb.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    struct CloseDisplay
    {
        void operator() (Display* display) const    { XCloseDisplay (display); }
    };

    static std::unique_ptr<Display, CloseDisplay> openDisplay()
    {
        return std::unique_ptr<Display, CloseDisplay> (XOpenDisplay (nullptr));
    }

    bool hasDisplay()    { return openDisplay() != nullptr; }

    // The library would call exit(), which takes away what threads still use.
    void endWithDisplay()
    {
        XSetIOErrorHandler ([] (Display*) -> int { std::_Exit (EXIT_FAILURE); });
    }

    std::optional<juce::Colour> screenPixel (juce::Point<int> at)
    {
        const auto display = openDisplay();

        if (display == nullptr)
            return {};

        const int screen = DefaultScreen (display.get());

        // Asking for anything outside ends the process.
        if (! juce::Rectangle<int> (DisplayWidth (display.get(), screen), DisplayHeight (display.get(), screen)).contains (at))
            return {};

        auto* image = XGetImage (display.get(), RootWindow (display.get(), screen), at.x, at.y, 1, 1, AllPlanes, ZPixmap);

        if (image == nullptr)
            return {};

        const auto pixel = XGetPixel (image, 0, 0);
        const auto channel = [&] (unsigned long mask) { return mask == 0 ? juce::uint8 (0) : juce::uint8 ((pixel & mask) * 255 / mask); };
        const juce::Colour colour (channel (image->red_mask), channel (image->green_mask), channel (image->blue_mask));
        XDestroyImage (image);
        return colour;
    }

    //==============================================================================
    bool isOnline (const String& host)
    {
        addrinfo wanted {};
        wanted.ai_socktype = SOCK_DGRAM;
        addrinfo* found = nullptr;

        if (getaddrinfo (host.toRawUTF8(), "80", &wanted, &found) != 0)
            return false;

        bool reachable = false;

        for (auto* address = found; address != nullptr && ! reachable; address = address->ai_next)
        {
            const int handle = socket (address->ai_family, address->ai_socktype | SOCK_CLOEXEC, address->ai_protocol);

            if (handle >= 0)
            {
                reachable = connect (handle, address->ai_addr, address->ai_addrlen) == 0;    // looks up the route only
                close (handle);
            }
        }

        freeaddrinfo (found);
        return reachable;
    }

    // What was given to the card when it was made: virtual interfaces change theirs with every start.
    static juce::uint64 permanentAddress (const String& card)
    {
        alignas (ethtool_perm_addr) std::array<char, sizeof (ethtool_perm_addr) + 6> buffer {};    // its last field has no size
        auto& address = *reinterpret_cast<ethtool_perm_addr*> (buffer.data());
        address.cmd = ETHTOOL_GPERMADDR;
        address.size = 6;

        ifreq request {};
        card.copyToUTF8 (request.ifr_name, sizeof (request.ifr_name));
        request.ifr_data = buffer.data();
        const int handle = socket (AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        juce::uint64 number = 0;

        if (ioctl (handle, SIOCETHTOOL, &request) == 0)
            for (int i = 0; i < 6; ++i)
                number |= juce::uint64 (address.data[i]) << (8 * i);

        close (handle);
        return number;
    }

    // Those of docks and phones come and go.
    static bool isBuiltIn (const File& device)
    {
        return device.getChildFile ("subsystem").getLinkedTarget().getFileName() != "usb"
            && device.getChildFile ("removable").loadFileAsString().trim() != "removable";
    }

    juce::StringArray machineAddresses()
    {
        auto cards = File ("/sys/class/net").findChildFiles (File::findFilesAndDirectories, false);
        cards.sort();
        std::stable_partition (cards.begin(), cards.end(), [] (auto& card) { return isBuiltIn (card.getChildFile ("device")); });
        juce::StringArray addresses;

        for (auto& card : cards)
            if (const auto address = card.getChildFile ("device").exists() ? permanentAddress (card.getFileName()) : 0; address != 0)
                addresses.add (String (address));

        return addresses.isEmpty() ? juce::StringArray ("0") : addresses;
    }
}
