# Faults inside JUCE that can't be reached from outside. The few files that hold them are compiled from corrected copies in the build
# folder; the headers, and so the classes, stay as Debian has them. A JUCE that no longer has one of these texts stops the build here.
set(corrected "${CMAKE_CURRENT_BINARY_DIR}/corrected")

# correct (FILE old new [old new]...)
function(correct file)
    file(READ "${JUCE_MODULES_DIR}/${file}" text)
    string(REPLACE "\r\n" "\n" text "${text}")
    math(EXPR last "${ARGC} - 1")
    foreach(old RANGE 1 ${last} 2)
        math(EXPR new "${old} + 1")
        string(FIND "${text}" "${ARGV${old}}" at)
        if(at LESS 0)
            message(FATAL_ERROR "JUCE's ${file} doesn't say: ${ARGV${old}}")
        endif()
        string(REPLACE "${ARGV${old}}" "${ARGV${new}}" text "${text}")
    endforeach()
    file(WRITE "${corrected}/${file}.new" "${text}")
    file(COPY_FILE "${corrected}/${file}.new" "${corrected}/${file}" ONLY_IF_DIFFERENT)
    set_property(GLOBAL APPEND PROPERTY corrected_files ${file})
endfunction()

# A module's one source includes the others by relative names. Its copy finds the corrected ones beside it, and the rest where they are.
function(compile_corrected module)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "INCLUDES;DEFINITIONS")
    list(TRANSFORM arg_INCLUDES REPLACE "(.+)" "#include <toolkit/\\1>\n")
    list(JOIN arg_INCLUDES "" includes)

    # Named in the module's source, so that it is compiled anew when another file gets a copy: no list of what it read before tells that.
    get_property(files GLOBAL PROPERTY corrected_files)
    list(FILTER files INCLUDE REGEX "^${module}/")
    list(JOIN files ", " files)
    string(APPEND includes "// Corrected: ${files}\n")
    correct(${module}/${module}.cpp "#include \"${module}.h\"" "#include \"${module}.h\"\n${includes}")
    set_source_files_properties("${JUCE_MODULES_DIR}/${module}/${module}.cpp" PROPERTIES HEADER_FILE_ONLY ON)
    set_source_files_properties("${corrected}/${module}/${module}.cpp" PROPERTIES
        COMPILE_OPTIONS "-iquote${JUCE_MODULES_DIR}/${module}" COMPILE_DEFINITIONS "${arg_DEFINITIONS}")
    target_sources(toolkit PRIVATE "${corrected}/${module}/${module}.cpp")
endfunction()

# No string holds bytes that aren't UTF-8.
correct(juce_core/text/juce_String.cpp
[[    static CharPointerType createFromCharPointer (const CharPointerType start, const CharPointerType end)
    {
        if (start.getAddress() == nullptr || start.isEmpty())
            return CharPointerType (emptyString.text);
]]
[[    static CharPointerType createFromCharPointer (const CharPointerType text)
    {
        return createFromCharPointer (text, text.getAddress() != nullptr ? text.findTerminatingNull() : text);
    }

    static CharPointerType createFromCharPointer (const CharPointerType start, const CharPointerType end)
    {
        if (start.getAddress() == nullptr || start == end || start.isEmpty())
            return CharPointerType (emptyString.text);

        if (const auto mended = mendUtf8 ({ start.getAddress(), end.getAddress() }))
            return createFromCharPointer (CharPointerType (mended->c_str()));
]]
[[        auto dest = createUninitialisedBytes (numChars * sizeof (CharType) + sizeof (CharType));
        CharPointerType (dest).writeWithCharLimit (CharPointer_UTF8 (src), (int) (numChars + 1));
        return dest;]]
[[        return createFromCharPointer (CharPointerType (src), CharPointerType (src + numChars));]]
[[    jassert (extraBytesNeeded >= 0);
]]
[[    jassert (extraBytesNeeded >= 0);

    if (const auto mended = mendUtf8 ({ startOfTextToAppend.getAddress(), (size_t) jmax (0, (int) extraBytesNeeded) }))
        return appendCharPointer (CharPointerType (mended->c_str()));
]]
[[jassert (CharPointer_UTF8::isValidString (buffer, bufferSizeBytes));]] "")

# An instruction before text was stepped over and returned to, for ever. Each level takes its share of the stack, also when it is deleted.
correct(juce_core/xml/juce_XmlDocument.cpp
[[    XmlElement* node = nullptr;
    skipNextWhiteSpace();
]]
[[    static thread_local int level = 0;
    const ScopedValueSetter<int> deeper (level, level + 1);

    if (level > 1000)
    {
        setLastError ("nested too deeply", false);
        outOfData = true;
        return nullptr;
    }

    XmlElement* node = nullptr;
    skipNextWhiteSpace();
]]
[[                    if (input[1] == '!' && input[2] == '-' && input[3] == '-')]]
[[                    if (input[1] == '?')
                    {
                        const auto end = input.indexOf (CharPointer_ASCII ("?>"));

                        if (end < 0)
                        {
                            setLastError ("unterminated instruction", false);
                            outOfData = true;
                            return;
                        }

                        input += end + 2;
                        continue;
                    }

                    if (input[1] == '!' && input[2] == '-' && input[3] == '-')]])

# The pipe from another program was closed twice; meanwhile its number could belong to a file that another thread had just opened.
# And only regular files are opened for reading: others can keep a program waiting for ever.
correct(juce_core/native/juce_posix_SharedCode.h
[[            fclose (readHandle);

        if (pipeHandle != 0)]]
[[            fclose (readHandle);
        else if (pipeHandle != 0)]]
[[open (file.getFullPathName().toUTF8(), O_RDONLY)]] [[openRegularFile (file.getFullPathName().toRawUTF8())]]
[[open (filename, O_RDONLY)]]                        [[openRegularFile (filename)]])

# An empty block has no bytes to copy from, nor to compare.
correct(juce_core/memory/juce_MemoryBlock.cpp
[[            && memcmp (data, dataToCompare, size) == 0;]] [[            && (size == 0 || memcmp (data, dataToCompare, size) == 0);]]
[[        memcpy (data, other.data, size);
    }

    return *this;]]
[[        if (size > 0) memcpy (data, other.data, size);
    }

    return *this;]])

# A dialog's own loop emptied the list that the loop around it was working off. That one then went to sleep, even after a quit.
correct(juce_events/native/juce_linux_Messaging.cpp
[[        callbackStorage.clear();]] [[        std::vector<SharedCallback> callbackStorage;]])

# Sizes that pictures merely claim.
correct(juce_graphics/image_formats/juce_PNGLoader.cpp
[[width, height, bitDepth, colorType, interlaceType))]]
[[width, height, bitDepth, colorType, interlaceType) && isCrediblePicture (width, height, in.getTotalLength()))]])

correct(juce_graphics/image_formats/juce_JPEGLoader.cpp
[[            jpeg_calc_output_dimensions (&jpegDecompStruct);]]
[[            jpeg_calc_output_dimensions (&jpegDecompStruct);
            hasFailed = hasFailed || ! isCrediblePicture (jpegDecompStruct.output_width, jpegDecompStruct.output_height, (int64) mb.getDataSize());]])

# The reader of GIF also believes the length of its codes, and each code.
correct(juce_graphics/image_formats/juce_GIFLoader.cpp
[[                image = Image (]]
[[                if (! isCrediblePicture (imageWidth, imageHeight, input.getTotalLength()))
                    break;

                image = Image (]]
[[imageWidth, imageHeight, transparent >= 0);]]    [[imageWidth, imageHeight, true);]]
[[lastByteIndex (0)]]                              [[lastByteIndex (2)]]
[[    uint8 buffer [260];]]                        [[    uint8 buffer [260] {};]]
[[    PixelARGB palette [256];]]                   [[    PixelARGB palette [256] {};]]
[[readDataBlock (buffer + 2);]]                    [[jmax (0, readDataBlock (buffer + 2));]]
[[        int i = currentBit;]]                    [[        int i = currentBit; if (i + codeSize_ > 8 * (int) sizeof (buffer)) return -1;]]
[[if (input.read (&c, 1) != 1)]]                   [[if (input.read (&c, 1) != 1 || c < 1 || c > 11)]]
[[if (code == table[0][code])]]                    [[if (code == table[0][code] || sp == std::end (stack) - 1)]]
[[if (index < 0)]]                                 [[if (! isPositiveAndBelow (index, numElementsInArray (palette)))]])

# The installed fonts are read by all cores before the first window, not by one. And a letter that a font lacks comes from an installed
# one that has it, instead of the font's box. Fonts of Chinese, Japanese and Korean are mostly collections.
correct(juce_graphics/native/juce_freetype_Fonts.cpp
[["ttf;pfb;pcf;otf"]] [["ttf;ttc;otc;pfb;pcf;otf"]]
[[        for (auto& path : paths)
        {
            for]]
[[        std::vector<File> files;

        for (auto& path : paths)
        {
            for]]
[[                    scanFont (iter.getFile());
            }
        }
]]
[[                    files.push_back (iter.getFile());
            }
        }

        WorkPool::run ((int) files.size(), [&] (int i) { scanFont (files[(size_t) i]); });
]]
[[            FTFaceWrapper face (library, file, faceIndex);

            if (face.face != nullptr)
            {]]
[[            FTFaceWrapper face (ownLibrary, file, faceIndex);

            if (face.face != nullptr)
            {
                const ScopedLock sl (facesLock);
]]
[[        int faceIndex = 0;
        int numFaces = 0;
]]
[[        int faceIndex = 0;
        int numFaces = 0;
        const FTLibWrapper::Ptr ownLibrary (new FTLibWrapper());    // one serves one thread
]]
[[    OwnedArray<KnownTypeface> faces;
]]
[[    OwnedArray<KnownTypeface> faces;
    CriticalSection facesLock;
]]
[[            auto glyphIndex = FT_Get_Char_Index (face, (FT_ULong) character);

            if (FT_Load_Glyph]]
[[            auto glyphIndex = FT_Get_Char_Index (face, (FT_ULong) character);

            if (glyphIndex == 0 && getTypefaceWith (character) != nullptr)
                return false;

            if (FT_Load_Glyph]])

correct(juce_graphics/fonts/juce_CustomTypeface.cpp
[[            if (auto fallbackTypeface = Typeface::getFallbackTypeface())]]
[[            const auto other = getTypefaceWith (c);

            if (auto fallbackTypeface = other != nullptr ? other : Typeface::getFallbackTypeface())]]
[[        auto c = t.getAndAdvance();

        if (auto* glyph = findGlyph (c, true))
        {
            width]]
[[        auto c = t.getAndAdvance();
        const auto getFallbackTypeface = [c]
        {
            const auto other = getTypefaceWith (c);
            return other != nullptr ? other : Typeface::getFallbackTypeface();
        };

        if (auto* glyph = findGlyph (c, true))
        {
            width]]
[[float CustomTypeface::getStringWidth (const String& text)
{]]
[[float CustomTypeface::getStringWidth (const String& written)
{
    const auto text = inVisualOrder (written);]]
[[    if (auto* glyph = findGlyph ((juce_wchar) glyphNumber, true))
    {]]
[[    const auto getFallbackTypeface = [glyphNumber]
    {
        const auto other = getTypefaceWith ((juce_wchar) glyphNumber);
        return other != nullptr ? other : Typeface::getFallbackTypeface();
    };

    if (auto* glyph = findGlyph ((juce_wchar) glyphNumber, true))
    {]])

# Arabic and Hebrew are drawn from right to left, and Arabic with joined letters.
correct(juce_graphics/fonts/juce_GlyphArrangement.cpp
[[void GlyphArrangement::addCurtailedLineOfText (const Font& font, const String& text,]]
[[void GlyphArrangement::addCurtailedLineOfText (const Font& font, const String& written,]]
[[    if (text.isNotEmpty())
    {
        Array<int> newGlyphs;]]
[[    const auto text = inVisualOrder (written);

    if (text.isNotEmpty())
    {
        Array<int> newGlyphs;]])

correct(juce_graphics/fonts/juce_TextLayout.cpp
[[            layoutRuns (layout.getWidth(), text.getLineSpacing(), text.getWordWrap());
]]
[[            layoutRuns (layout.getWidth(), text.getLineSpacing(), text.getWordWrap());

            if (mayRunLeftwards (text.getText()))
                orderLines();
]]
[[    private:
        static void addRun (]]
[[    private:
        void orderLines()
        {
            OwnedArray<Token> seen;

            for (int start = 0, end = 0; start < tokens.size(); start = end)
            {
                StringArray line;

                while (tokens[end] != nullptr && tokens[end]->line == tokens[start]->line)
                    line.add (tokens[end++]->text);

                auto x = tokens[start]->area.getX();

                for (auto& [number, text] : inVisualOrder (line))
                {
                    auto& written = *tokens[start + number];
                    auto* token = seen.add (new Token (text, written.font, written.colour, written.isWhitespace));
                    token->area.setPosition (x, written.area.getY());
                    token->line = written.line;
                    token->lineHeight = written.lineHeight;
                    x = token->area.getRight();
                }
            }

            tokens.swapWith (seen);
        }

        static void addRun (]])

# So is a text that is edited, and the caret stands where the next letter will.
correct(juce_gui_basics/widgets/juce_TextEditor.cpp
[[        jassert (wordWrapWidth > 0);
]]
[[        jassert (wordWrapWidth > 0);

        for (auto* section : sections)
            for (auto& a : section->atoms)
                runsLeftwards = runsLeftwards || (passwordCharacter == 0 && mayRunLeftwards (a.atomText));
]]
[[    bool next()
    {
        if (atom == &longAtom && chunkLongAtom (true))]]
[[    bool next()
    {
        const bool found = advance();

        if (found && runsLeftwards && (order == nullptr || lineY != orderedY))
        {
            std::vector<std::pair<String, Font>> line;
            auto ahead = *this;
            ahead.runsLeftwards = false;

            if (atom == &longAtom)
                ahead.atom = &ahead.longAtom;

            do line.push_back ({ ahead.atom->getTrimmedText (0), ahead.currentSection->font });
            while (! ahead.atom->isNewLine() && ahead.advance() && ahead.lineY == lineY);

            order = std::make_shared<LineOrder> (indexInText, atomX, line);
            orderedY = lineY;
        }

        return found;
    }

    Range<int> getLetters() const    { return { indexInText, indexInText + atom->numChars }; }

    GlyphArrangement arrange() const
    {
        const auto baseline = (float) roundToInt (lineY + lineHeight - maxDescent);

        if (order != nullptr)
            return order->arrange (getLetters(), baseline);

        GlyphArrangement ga;
        ga.addLineOfText (currentSection->font, atom->getTrimmedText (passwordCharacter), atomX, baseline);
        return ga;
    }

    bool advance()
    {
        if (atom == &longAtom && chunkLongAtom (true))]]
[[            GlyphArrangement ga;
            ga.addLineOfText (currentSection->font,
                              atom->getTrimmedText (passwordCharacter),
                              atomX, (float) roundToInt (lineY + lineHeight - maxDescent));
]]
[[            auto ga = arrange();
]]
[[        if (indexToFind <= indexInText || atom == nullptr)
            return atomX;
]]
[[        if (order != nullptr)
            return order->getCaret (indexToFind);

        if (indexToFind <= indexInText || atom == nullptr)
            return atomX;
]]
[[        anchor = { atomX, lineY };]]
[[        anchor = { order != nullptr && lineY == orderedY ? order->getCaret (index) : atomX, lineY };]]
[[        auto startX = indexToX (range.getStart());
        auto endX   = indexToX (range.getEnd());
]]
[[        const auto extent = order != nullptr ? order->getExtent (range.getIntersectionWith (getLetters())) : Range<float>();
        auto startX = order != nullptr ? extent.getStart() : indexToX (range.getStart());
        auto endX   = order != nullptr ? extent.getEnd() : indexToX (range.getEnd());
]]
[[    const TextAtom* atom = nullptr;

private:]]
[[    const TextAtom* atom = nullptr;
    std::shared_ptr<const LineOrder> order;    // of the line in hand, when some of the text runs leftwards

private:
    bool runsLeftwards = false;
    float orderedY = 0;]]
[[                if (x <= i.atomX || i.atom->isNewLine())]]
[[                if (i.order != nullptr)
                    return i.order->getLetterAt (x);

                if (x <= i.atomX || i.atom->isNewLine())]])

# Return opens a list, and so presses no button of the dialog. The button's release came after the next key, be it Escape.
correct(juce_gui_basics/widgets/juce_ComboBox.cpp
[[            && (KeyPress::isKeyCurrentlyDown (KeyPress::upKey)]]
[[            && (KeyPress::isKeyCurrentlyDown (KeyPress::returnKey) || KeyPress::isKeyCurrentlyDown (KeyPress::upKey)]])

# Half a path that is typed into the toolkit's own file dialog begins at the folder in view.
correct(juce_gui_basics/filebrowser/juce_FileBrowserComponent.cpp
[[            File f (newText);]]    [[            auto f = currentRoot.getChildFile (newText);]])

# The desktop's scale, as its other programs follow it. Our skins don't follow its dark theme, so no program is started to ask for that.
# And of several windows X takes the first for the one in front; those that a window manager has framed are left to it (see below).
correct(juce_gui_basics/native/x11/juce_linux_XWindowSystem.cpp
[[    Window newStack[] = { topLevelA, topLevelB };
]]
[[    if (topLevelA != windowH)
        return;

    Window newStack[] = { topLevelB, topLevelA };
]]
[[        ChildProcess gsettings;
]]
[[        return {};
        ChildProcess gsettings;
]]
[[    static double getDisplayScale (const String& name, double dpi)
    {]]
[[    static double getChosenScale()
    {
        int windowScale = 0;

        if (auto* xSettings = XWindowSystem::getInstance()->getXSettings())
            if (const auto setting = xSettings->getSetting (XWindowSystem::getWindowScalingFactorSettingName()); setting.isValid())
                windowScale = setting.integerValue;

        return ::getChosenScale (reinterpret_cast<_XPrivDisplay> (XWindowSystem::getInstance()->getDisplay())->xdefaults, windowScale);
    }

    static double getDisplayScale (const String& name, double dpi)
    {
        if (const auto chosen = getChosenScale(); chosen > 0)
            return chosen;
]]
[[d.scale = masterScale;]]    [[d.scale = masterScale * jmax (1.0, JUCEApplicationBase::isStandaloneApp() ? DisplayHelpers::getChosenScale() : 1.0);]])

# A dialog belongs to the window from which it was opened: the window manager keeps it before that one. To ask for "behind that dialog"
# hid windows behind all others under some window managers.
correct(juce_gui_basics/components/juce_ModalComponentManager.cpp
[[void ModalComponentManager::startModal (Component* component, bool autoDelete)
{
    if (component != nullptr)
]]
[[static void setOwner (const Component& dialog)
{
    const auto isWindow = [] (const Component& c)
    {
        return c.isOnDesktop() && (c.getPeer()->getStyleFlags() & ComponentPeer::windowIsTemporary) == 0;
    };

    const auto& desktop = Desktop::getInstance();
    int i = isWindow (dialog) ? desktop.getNumComponents() : 0;

    while (--i >= 0)
        if (const auto& c = *desktop.getComponent (i); &c != &dialog && isWindow (c) && c.isVisible() && ! c.getPeer()->isMinimised())
            break;

    if (i < 0)
        return;

    const auto owner = (unsigned long) desktop.getComponent (i)->getWindowHandle();
    const XWindowSystemUtilities::ScopedXLock lock;
    X11Symbols::getInstance()->xChangeProperty (XWindowSystem::getInstance()->getDisplay(), (unsigned long) dialog.getWindowHandle(),
                                                XA_WM_TRANSIENT_FOR, XA_WINDOW, 32, PropModeReplace, (const unsigned char*) &owner, 1);
}

void ModalComponentManager::startModal (Component* component, bool autoDelete)
{
    if (component != nullptr)
        setOwner (*component);

    if (component != nullptr)
]])

# The first touch of new memory may take longer than all painting, so a window keeps the picture into which it paints for ten minutes in
# place of three seconds. Windows that fill themselves aren't cleared before.
# A pointer's picture is as large as the desktop's scale makes all others.
correct(juce_gui_basics/native/juce_linux_Windowing.cpp
[[        return XWindowSystem::getInstance()->createCustomMouseCursorInfo (image.rescaled ((int) (image.getWidth()  / info.image.getScale()),
                                                                                          (int) (image.getHeight() / info.image.getScale())), info.hotspot);]]
[[        const auto* monitor = Desktop::getInstance().getDisplays().getPrimaryDisplay();
        const auto scale = monitor != nullptr ? monitor->scale : 1.0, ofImage = scale / info.image.getScale();
        return XWindowSystem::getInstance()->createCustomMouseCursorInfo (image.rescaled (roundToInt (image.getWidth() * ofImage), roundToInt (image.getHeight() * ofImage)),
                                                                          (info.hotspot.toDouble() * scale).roundToInt());]]
[[lastTimeImageUsed + 3000)]] [[lastTimeImageUsed + 600000)]]
[[                if (XWindowSystem::getInstance()->canUseARGBImages())]]
[[                if (XWindowSystem::getInstance()->canUseARGBImages() && ! peer.getComponent().isOpaque())]])

# For the same reason large pictures take their memory from where frames do.
correct(juce_graphics/images/juce_Image.cpp
[[        imageData.allocate ((size_t) lineStride * (size_t) jmax (1, h), clearImage);]]
[[        memory = getPictureMemory ((size_t) lineStride * (size_t) jmax (1, h), clearImage);
        imageData = memory.get();]]
[[    HeapBlock<uint8> imageData;]]
[[    std::shared_ptr<uint8> memory;
    uint8* imageData = nullptr;]])

# A block of sound may have fewer channels than the file's head says.
correct(juce_audio_formats/codecs/juce_FlacAudioFormat.cpp
[[        static_cast<FlacReader*> (client_data)->useSamples (buffer, (int) frame->header.blocksize);]]
[[        const FlacNamespace::FLAC__int32* channels[8] {};
        std::copy_n (buffer, jmin (8u, (unsigned int) frame->header.channels), channels);
        static_cast<FlacReader*> (client_data)->useSamples (channels, (int) frame->header.blocksize);]])
