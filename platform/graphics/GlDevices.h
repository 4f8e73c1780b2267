// The machine's graphics devices, opened without a window. Each is opened once and stays open as long as the process runs.
#pragma once

#include <platform/graphics/OffscreenGl.h>
#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>

namespace media
{
    // An OpenGL 3.3 context of its own on one device.
    class GlContext
    {
    public:
        explicit GlContext (OffscreenGl::Device);
        ~GlContext();

        bool isSoftware() const    { return software; }

        // Makes the context current on this thread, and lets it go again: another thread may use it next.
        class Use
        {
        public:
            explicit Use (const GlContext&);
            ~Use();

        private:
            const EGLDisplay display;
        };

    private:
        EGLDisplay display = EGL_NO_DISPLAY;
        EGLContext context = EGL_NO_CONTEXT;
        bool software = false;
    };
}
