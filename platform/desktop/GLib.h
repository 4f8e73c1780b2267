// Owners for what GLib hands out. Only this folder's sources include it: GLib's names stay out of all others.
#pragma once

#include <toolkit/toolkit.h>
#include <gio/gio.h>

namespace desktop
{
    struct Release
    {
        void operator() (char* text) const            { g_free (text); }
        void operator() (char** texts) const          { g_strfreev (texts); }
        void operator() (GVariant* variant) const     { g_variant_unref (variant); }
        template <typename Object>
        void operator() (Object* object) const        { g_object_unref (object); }
    };

    template <typename Type>
    using Owned = std::unique_ptr<Type, Release>;

    // Receives the error of one call. Read `text` in a later expression: arguments have no order.
    class CallError
    {
    public:
        ~CallError()                        { g_clear_error (&error); }
        operator GError**()                 { return &error; }
        juce::String text() const           { return error == nullptr ? juce::String() : juce::String::fromUTF8 (error->message); }
        bool happened() const               { return error != nullptr; }

    private:
        GError* error = nullptr;
    };

    // Null without one. Hold it during every call that may use the bus: by default GLib ends the program when the bus closes.
    Owned<GDBusConnection> sessionBus();
}
