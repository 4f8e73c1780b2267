/*
 * Hands out the session bus with exit-on-close switched off; an error is dropped and leaves null.
 */
#include <platform/desktop/GLib.h>

namespace desktop
{
    Owned<GDBusConnection> sessionBus()
    {
        Owned<GDBusConnection> bus (g_bus_get_sync (G_BUS_TYPE_SESSION, nullptr, nullptr));

        if (bus != nullptr)
            g_dbus_connection_set_exit_on_close (bus.get(), FALSE);

        return bus;
    }
}
