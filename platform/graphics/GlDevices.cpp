/*
 * Finds the machine's EGL devices without a window system and creates OpenGL contexts on them. The
 * first GlContext opens the devices, and later ones share that list, cards before software. A
 * context does nothing until a Use makes it current on the calling thread, and the end of the Use
 * frees it for other threads.
 */
#include <platform/graphics/GlDevices.h>

namespace media
{
    namespace
    {
        struct Device
        {
            EGLDisplay display;
            EGLConfig config;
            bool software;
        };

        // Cards first.
        std::vector<Device> openDevices()
        {
            std::vector<Device> opened;
            // These belong to EGL extensions, so they are looked up at run time and may be absent;
            // then the list stays empty and GlContext throws.
            const auto queryDevices = (PFNEGLQUERYDEVICESEXTPROC) eglGetProcAddress ("eglQueryDevicesEXT");
            const auto queryString = (PFNEGLQUERYDEVICESTRINGEXTPROC) eglGetProcAddress ("eglQueryDeviceStringEXT");
            const auto getDisplay = (PFNEGLGETPLATFORMDISPLAYEXTPROC) eglGetProcAddress ("eglGetPlatformDisplayEXT");
            EGLDeviceEXT devices[32];
            EGLint number = 0;

            if (queryDevices == nullptr || queryString == nullptr || getDisplay == nullptr || ! queryDevices (32, devices, &number))
                return opened;

            for (int i = 0; i < number; ++i)
            {
                const char* extensions = queryString (devices[i], EGL_EXTENSIONS);
                const auto display = getDisplay (EGL_PLATFORM_DEVICE_EXT, devices[i], nullptr);
                // Without the kind of surface only configurations for windows are looked for, and there are none.
                const EGLint wanted[] = { EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_NONE };
                EGLConfig config;
                EGLint configs = 0;

                // A device that can't be initialised or has no fitting configuration is left out.
                // The displays are not terminated, since contexts made later need them.
                if (display != EGL_NO_DISPLAY && eglInitialize (display, nullptr, nullptr)
                     && eglChooseConfig (display, wanted, &config, 1, &configs) && configs > 0)
                    opened.push_back ({ display, config,
                                        extensions != nullptr && std::strstr (extensions, "EGL_MESA_device_software") != nullptr });
            }

            // Stable, so that the driver's own order remains among the cards and among the
            // software devices.
            std::stable_partition (opened.begin(), opened.end(), [] (auto& d) { return ! d.software; });
            return opened;
        }
    }

    GlContext::GlContext (OffscreenGl::Device wanted)
    {
        static const auto devices = openDevices();
        eglBindAPI (EGL_OPENGL_API);        // each thread begins with the API of mobile devices

        for (auto& d : devices)
        {
            // With `best` nothing is skipped: the cards come first in the list, and a software
            // device gets its turn when no card gives a context.
            if (wanted == OffscreenGl::Device::software && ! d.software)
                continue;

            const EGLint version[] = { EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 3, EGL_NONE };
            // A device that can't provide version 3.3 isn't an error yet; the next one is tried.
            context = eglCreateContext (d.display, d.config, EGL_NO_CONTEXT, version);

            if (context != EGL_NO_CONTEXT)
            {
                display = d.display;
                software = d.software;
                return;
            }
        }

        throw Error (Error::unsupported, "No OpenGL device, not even Mesa's software one.");
    }

    GlContext::~GlContext()    { eglDestroyContext (display, context); }

    // Don't nest two of these on one thread: the end of the inner one would leave the outer one
    // without a context.
    GlContext::Use::Use (const GlContext& c) : display (c.display)
    {
        eglBindAPI (EGL_OPENGL_API);

        // No surface is bound, so drawing has to go to framebuffer objects. A context can be
        // current on one thread at a time, so a second thread gets the error here instead of
        // waiting.
        if (! eglMakeCurrent (display, EGL_NO_SURFACE, EGL_NO_SURFACE, c.context))
            throw Error (Error::failed, "The OpenGL device is in use by another thread.");
    }

    GlContext::Use::~Use()    { eglMakeCurrent (display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT); }
}
