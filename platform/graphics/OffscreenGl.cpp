/*
 * Keeps pictures of the frame's size as textures in an OpenGL context of its own and draws,
 * blends, copies and reads them there. The public methods make the context current for the length
 * of the call and leave the work to Impl, whose own methods expect that. A layer is uploaded to
 * one reused texture, drawn as a quad into a picture, and if multisampling is on, first into a
 * sampled surface that is then joined. Blending writes to a spare surface and swaps it with the
 * background.
 */
#include <platform/graphics/BlendPrograms.h>
#include <platform/graphics/GlDevices.h>
#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#include <GL/glext.h>

namespace media
{
    namespace
    {
        // No vertex buffer is needed: the vertex's number picks corner and texture place. The top
        // corners get v = 1, the layer's last row, which fits the upside-down scene.
        constexpr auto layerVertices = R"(#version 330 core
            uniform mat4 matrix;
            uniform vec3 corners[4];
            out vec2 at;
            const vec2 places[4] = vec2[] (vec2 (0, 1), vec2 (1, 1), vec2 (1, 0), vec2 (0, 0));
            void main() { at = places[gl_VertexID]; gl_Position = matrix * vec4 (corners[gl_VertexID], 1); })";

        // Colours are straight, so only the alpha is scaled. OpenGL's own blending stays off:
        // where the layer lies, its pixel replaces the ground, even a transparent one.
        constexpr auto layerColours = R"(#version 330 core
            uniform sampler2D layer;
            uniform float alpha;
            in vec2 at;
            out vec4 result;
            void main() { result = texture (layer, at) * vec4 (1, 1, 1, alpha); })";

        // One triangle, (-1, -1), (3, -1), (-1, 3), that reaches beyond the frame on two sides and
        // so covers each pixel exactly once.
        constexpr auto frameVertices = R"(#version 330 core
            void main() { gl_Position = vec4 (gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1, 0, 1); })";

        // Averages the samples by their alpha: at a layer's edge the empty ones must not darken its colour.
        constexpr auto joinSamples = R"(#version 330 core
            uniform sampler2DMS layer;
            uniform int samples;
            out vec4 result;
            void main()
            {
                vec4 sum = vec4 (0), first = texelFetch (layer, ivec2 (gl_FragCoord.xy), 0);
                bool same = true;
                for (int i = 0; i < samples; ++i)
                {
                    vec4 s = texelFetch (layer, ivec2 (gl_FragCoord.xy), i);
                    same = same && s == first;
                    sum += vec4 (s.rgb * s.a, s.a);
                }
                result = same ? first : sum.a > 0.0 ? vec4 (sum.rgb / sum.a, sum.a / float (samples)) : vec4 (0);
            })";

        // Doesn't ask whether the compiling worked: a broken shader makes the linking fail, and
        // link() reports that.
        GLuint compile (GLenum type, const juce::String& text)
        {
            const auto shader = glCreateShader (type);
            const auto source = text.toStdString();
            const char* start = source.c_str();
            glShaderSource (shader, 1, &start, nullptr);
            glCompileShader (shader);
            return shader;
        }

        GLuint link (const juce::String& vertices, const juce::String& colours)
        {
            const auto program = glCreateProgram();

            for (auto shader : { compile (GL_VERTEX_SHADER, vertices), compile (GL_FRAGMENT_SHADER, colours) })
            {
                glAttachShader (program, shader);
                // Only marks the shader; it lives on as long as it is attached to the program.
                glDeleteShader (shader);
            }

            glLinkProgram (program);
            GLint linked = 0;
            glGetProgramiv (program, GL_LINK_STATUS, &linked);

            if (! linked)
            {
                char reason[1024] = {};
                glGetProgramInfoLog (program, sizeof (reason), nullptr, reason);
                // Deleted after the log is fetched, as the log goes with the program.
                glDeleteProgram (program);
                throw Error (Error::failed, "The graphics device refuses a program: " + juce::String (reason));
            }

            return program;
        }
    }

    // Apart from the constructor, the methods here need a GlContext::Use held by the caller.
    // Bindings and other state belong to the context and so last from one call to the next.
    struct OffscreenGl::Impl
    {
        // A texture to draw into.
        struct Surface
        {
            // The framebuffer has the texture attached for good, so the two must be swapped and
            // copied as a pair.
            GLuint texture = 0, buffer = 0;
        };

        // The context is current only until the constructor ends, so another thread may use the
        // object afterwards. If something throws, the member `context` is destroyed and takes the
        // textures and programs made so far with it.
        Impl (int w, int h, Device device, int wantedSamples) : context (device), width (w), height (h)
        {
            const GlContext::Use use (context);
            GLint largest = 0, mostSamples = 0;
            glGetIntegerv (GL_MAX_TEXTURE_SIZE, &largest);
            glGetIntegerv (GL_MAX_COLOR_TEXTURE_SAMPLES, &mostSamples);

            // Empty and negative sizes are turned down here as well.
            if (width <= 0 || height <= 0 || std::max (width, height) > largest)
                throw Error (Error::unsupported, "The frame is larger than the device's largest texture.");

            // If 8 samples are wanted and the device has 4, it is 4. With 1 or less, layers are
            // drawn straight into the picture.
            samples = std::min (wantedSamples, mostSamples);
            largestTexture = largest;
            glGenVertexArrays (1, &noVertices);
            // The core profile draws nothing without a vertex array bound, even when the shaders
            // read no attributes. It stays bound for the context's life.
            glBindVertexArray (noVertices);
            glViewport (0, 0, width, height);
            // A pixel has four bytes, so rows are taken as following each other without gaps.
            glPixelStorei (GL_UNPACK_ALIGNMENT, 4);

            for (auto& s : surfaces)
                s = makeSurface (1);

            if (samples > 1)
            {
                sampled = makeSurface (samples);
                joining = link (frameVertices, joinSamples);
            }

            glGenTextures (1, &layerTexture);
            drawing = link (layerVertices, layerColours);

            // OpenGL doesn't report a failed allocation by itself but records it, so it is asked
            // for once the frame's textures have been made.
            if (glGetError() == GL_OUT_OF_MEMORY)
                throw Error (Error::noMemory, "The graphics device has not enough memory for the frame.");
        }

        // Leaves its framebuffer bound, which is what clearTo works on. The clearing is needed
        // because a new texture has undefined contents.
        Surface makeSurface (int numSamples)
        {
            const GLenum target = numSamples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D;
            Surface s;
            glGenTextures (1, &s.texture);
            glBindTexture (target, s.texture);

            if (numSamples > 1)
            {
                glTexImage2DMultisample (target, numSamples, GL_RGBA8, width, height, GL_TRUE);
            }
            else
            {
                // This format and type read a pixel as one 32-bit word 0xAARRGGBB on machines of
                // either byte order; uploads and reads use the same pair.
                glTexImage2D (target, 0, GL_RGBA8, width, height, 0, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, nullptr);
                setFilter (GL_NEAREST);
            }

            glGenFramebuffers (1, &s.buffer);
            glBindFramebuffer (GL_FRAMEBUFFER, s.buffer);
            glFramebufferTexture2D (GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, target, s.texture, 0);
            clearTo (0);
            return s;
        }

        // Works on the texture bound at the active unit. The default filter expects mipmaps, and
        // without them the texture would be incomplete and not readable. Clamping keeps linear
        // filtering at an edge from taking in the opposite edge.
        static void setFilter (GLint filter)
        {
            glTexParameteri (GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
            glTexParameteri (GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
            glTexParameteri (GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
            glTexParameteri (GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        }

        // Clears the framebuffer bound at the moment, so bind first. 0x80ff0000 becomes red 1,
        // green 0, blue 0 and alpha 128/255.
        static void clearTo (juce::uint32 argb)
        {
            const auto part = [&] (int shift) { return (float) (argb >> shift & 255) / 255.0f; };
            glClearColor (part (16), part (8), part (0), part (24));
            glClear (GL_COLOR_BUFFER_BIT);
        }

        void upload (const Pixels& layer)
        {
            if (std::max (layer.width, layer.height) > largestTexture)
                throw Error (Error::unsupported, "The layer is larger than the device's largest texture.");

            // The sampler `layer` of the drawing program is never set and so stays at unit 0, its
            // initial value. The texture has to be bound there.
            glActiveTexture (GL_TEXTURE0);
            glBindTexture (GL_TEXTURE_2D, layerTexture);

            // The storage is kept when the size is the same, and only the pixels are replaced.
            if (layerWidth == layer.width && layerHeight == layer.height)
            {
                glTexSubImage2D (GL_TEXTURE_2D, 0, 0, 0, layer.width, layer.height, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, layer.data);
                return;
            }

            // Exactly the layer's size: a larger one would mix in what lies beside it.
            glTexImage2D (GL_TEXTURE_2D, 0, GL_RGBA8, layer.width, layer.height, 0, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, layer.data);
            setFilter (GL_LINEAR);
            // Must match the storage just made, or the next upload would write into a texture of
            // another size.
            layerWidth = layer.width;
            layerHeight = layer.height;
        }

        void draw (Picture picture, const Pixels& layer, const Corners& corners, const float* matrix, float alpha, juce::uint32 ground)
        {
            // Comes first: if the layer is too large, this throws while the picture still has its
            // old contents.
            upload (layer);
            glBindFramebuffer (GL_FRAMEBUFFER, samples > 1 ? sampled.buffer : surfaces[picture].buffer);
            clearTo (ground);
            glUseProgram (drawing);
            // Uniforms go to the program in use, so glUseProgram has to come before them.
            // GL_FALSE: the matrix is already column by column.
            glUniformMatrix4fv (glGetUniformLocation (drawing, "matrix"), 1, GL_FALSE, matrix);
            glUniform3fv (glGetUniformLocation (drawing, "corners"), 4, corners.xyz[0]);
            glUniform1f (glGetUniformLocation (drawing, "alpha"), alpha);
            // The fan makes the triangles 0-1-2 and 0-2-3, which needs the corners in order around
            // the quad.
            glDrawArrays (GL_TRIANGLE_FAN, 0, 4);

            // A program joins the samples, since a plain blit would average colours regardless of
            // alpha. With 4 samples, one opaque red and three empty, the result is full red with
            // alpha 0.25. Every pixel is written, so the picture itself needs no clearing.
            if (samples > 1)
            {
                glBindFramebuffer (GL_FRAMEBUFFER, surfaces[picture].buffer);
                // Lands on unit 0, which upload() has made active and where the joining program's
                // unset sampler looks.
                glBindTexture (GL_TEXTURE_2D_MULTISAMPLE, sampled.texture);
                glUseProgram (joining);
                glUniform1i (glGetUniformLocation (joining, "samples"), samples);
                glDrawArrays (GL_TRIANGLES, 0, 3);
            }
        }

        // Reads both pictures and writes the spare one, so background and layer may even be the
        // same picture.
        bool blend (Picture background, Picture layer, const juce::String& entryPoint, float opacity, bool preserve)
        {
            auto found = blending.find (entryPoint);

            // Only when it is asked for: the first draw with each program is slow on the software device.
            if (found == blending.end())
            {
                const auto text = blendProgram (entryPoint);
                // An unknown name is kept too, with program 0, so the table is searched once for
                // it. If the linking throws, nothing is stored.
                found = blending.emplace (entryPoint, text.isEmpty() ? 0 : link (frameVertices, text)).first;
            }

            const auto program = found->second;

            if (program == 0)
                return false;

            // The layer goes to unit 1 and the background to unit 0, in this order, so that unit 0
            // is the active one afterwards.
            glActiveTexture (GL_TEXTURE1);
            glBindTexture (GL_TEXTURE_2D, surfaces[layer].texture);
            glActiveTexture (GL_TEXTURE0);
            glBindTexture (GL_TEXTURE_2D, surfaces[background].texture);
            glBindFramebuffer (GL_FRAMEBUFFER, surfaces[spare].buffer);
            glUseProgram (program);
            // A sampler takes the number of a unit, not of a texture.
            glUniform1i (glGetUniformLocation (program, "background"), 0);
            glUniform1i (glGetUniformLocation (program, "layer"), 1);
            glUniform1f (glGetUniformLocation (program, "opacity"), opacity);
            glUniform1i (glGetUniformLocation (program, "preserveTransparency"), preserve);
            glDrawArrays (GL_TRIANGLES, 0, 3);
            std::swap (surfaces[spare], surfaces[background]);      // no picture can be read and written at once
            return true;
        }

        // Follows the three values of Picture, which serve as indices into `surfaces`.
        static constexpr int spare = 3;

        // Declared before the rest, so it exists when the constructor's body makes the first
        // objects, and is destroyed after the other members.
        const GlContext context;
        const int width, height;
        // The layer's sizes are those of layerTexture's storage; they are 0 until the first
        // upload.
        int samples = 0, largestTexture = 0, layerWidth = 0, layerHeight = 0;

        // All these go with the context.
        GLuint noVertices = 0, layerTexture = 0, drawing = 0, joining = 0;
        std::array<Surface, 4> surfaces;      // the three pictures and a spare one
        // Stays empty unless there is more than one sample.
        Surface sampled;
        std::map<juce::String, GLuint> blending;
    };

    OffscreenGl::OffscreenGl (int width, int height, Device device, int samples)
        : impl (std::make_unique<Impl> (width, height, device, samples)) {}

    OffscreenGl::~OffscreenGl() = default;

    // Opens a context just for the questions, because glGetString answers only while one is
    // current. Throws when no device gives a context.
    OffscreenGl::Probe OffscreenGl::probe()
    {
        const GlContext context (Device::best);
        const GlContext::Use use (context);
        const auto text = [] (GLenum name) { return juce::String::fromUTF8 ((const char*) glGetString (name)); };
        GLint largest = 0;
        glGetIntegerv (GL_MAX_TEXTURE_SIZE, &largest);
        return { ! context.isSoftware(), text (GL_VENDOR), text (GL_RENDERER), text (GL_VERSION), largest };
    }

    // Merely looks for device nodes. One may exist without a working driver, so true is a hint;
    // probe() tells for certain.
    bool OffscreenGl::mayHaveCard()
    {
        return std::ranges::any_of (std::array { "/dev/dri", "/dev/nvidiactl", "/dev/dxg" },
                                    [] (auto* node) { return juce::File (node).exists(); });
    }

    // Creates a context and drops it again; the error thrown when there is none is the answer no.
    bool OffscreenGl::hasSoftwareDevice()
    {
        try
        {
            return GlContext (Device::software).isSoftware();
        }
        catch (const Error&)
        {
            return false;
        }
    }

    // Needs no current context, as the constructor has stored the number.
    int OffscreenGl::getLargestTexture() const    { return impl->largestTexture; }

    void OffscreenGl::write (Picture picture, const Pixels& source)
    {
        // Checked in debug builds only; the caller must see to the size.
        jassert (source.width == impl->width && source.height == impl->height);
        const GlContext::Use use (impl->context);
        glBindTexture (GL_TEXTURE_2D, impl->surfaces[picture].texture);
        glTexSubImage2D (GL_TEXTURE_2D, 0, 0, 0, source.width, source.height, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, source.data);
    }

    void OffscreenGl::clear (Picture picture, juce::uint32 argb)
    {
        const GlContext::Use use (impl->context);
        glBindFramebuffer (GL_FRAMEBUFFER, impl->surfaces[picture].buffer);
        Impl::clearTo (argb);
    }

    void OffscreenGl::draw (Picture picture, const Pixels& layer, const Corners& corners, const float matrix[16], float alpha,
                            juce::uint32 ground)
    {
        const GlContext::Use use (impl->context);
        impl->draw (picture, layer, corners, matrix, alpha, ground);
    }

    void OffscreenGl::copy (Picture from, Picture to)
    {
        const GlContext::Use use (impl->context);
        glBindFramebuffer (GL_READ_FRAMEBUFFER, impl->surfaces[from].buffer);
        glBindFramebuffer (GL_DRAW_FRAMEBUFFER, impl->surfaces[to].buffer);
        // Both areas have the frame's size, so nothing is scaled and pixels are copied exactly.
        glBlitFramebuffer (0, 0, impl->width, impl->height, 0, 0, impl->width, impl->height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }

    bool OffscreenGl::blend (Picture background, Picture layer, const juce::String& entryPoint, int opacityPercent,
                             bool preserveTransparency)
    {
        const GlContext::Use use (impl->context);
        // 50 percent becomes 0.5. The value isn't clamped here, so the caller has to stay within
        // 0..100.
        return impl->blend (background, layer, entryPoint, (float) opacityPercent * 0.01f, preserveTransparency);
    }

    void OffscreenGl::read (Picture picture, Pixels dest)
    {
        jassert (dest.width == impl->width && dest.height == impl->height);
        const GlContext::Use use (impl->context);
        glBindFramebuffer (GL_FRAMEBUFFER, impl->surfaces[picture].buffer);
        // Waits until the drawing ordered before is finished, then fills dest, which must have
        // room for the whole frame.
        glReadPixels (0, 0, dest.width, dest.height, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, dest.data);
    }
}
