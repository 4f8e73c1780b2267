/*
 * Checks that output settings survive being stored as one text, in which the values are separated
 * by "$", and being changed in dialogs. Settings are saved with SaveSettingsAsStr, loaded into a
 * second object and saved again, so equal texts show that all stored values came through. Short,
 * old and damaged texts are tried on an object that already holds values, because a refused text
 * must leave it unchanged. In the dialogs, prepared answers take the place of the user.
 */
#include <mediagate/OutputSettings.h>
#include <testkit/TestKit.h>

TEST (OutputSettings, areStoredAsOneText)
{
    QuickTimeOutputSettings movie;
    // The text is compared as a whole, so a value that is added, dropped, moved or given another
    // default shows up here.
    EXPECT_EQ (movie.SaveSettingsAsStr(),
               "/RenderOutput.mov$1$720$576$0$30.000000$3$0$0$1919706400$32$1024$1024$1966080$24$0$-32768$256$256$1$0$");

    ImageSequenceOutputSettings pictures;
    EXPECT_EQ (pictures.SaveSettingsAsStr(),
               "/RenderOutput.mov$3$720$576$0$30.000000$3$0$1347307366$#####$0$0$4294967295$4294967295$0$4294967295$0$1$0$");

    // The name contains the separator itself, even as a whole folder name, so a loader that split
    // the text at the first "$" would take "B/" for a number.
    movie._outputFileName = "/A$B/$/Clip.mov";
    movie._fps = 29.97f;
    movie._hasAudio = movie._separateAudio = true;
    movie._outputAudioFormat = OutputFormatAIFF;
    movie._mec.codec = 'avc1';
    movie._mec.depth = 24;
    movie._mec.quality = 512;
    QuickTimeOutputSettings loaded;
    ASSERT_TRUE (loaded.LoadSettingsFromStr (movie.SaveSettingsAsStr()));
    EXPECT_EQ (loaded.SaveSettingsAsStr(), movie.SaveSettingsAsStr());
    EXPECT_EQ (loaded._outputFileName, "/A$B/$/Clip.mov");
    // Not set by hand above: it has to be true after a load with a depth of 24.
    EXPECT_TRUE (loaded._is24Bit);

    pictures._outputFileName = "/A$B/Clip";
    pictures.SetImageSequenceType (TiffSequence);
    pictures.pattern = "###";
    pictures.startIndex = 5;
    pictures.imageOptions.quality = 1633903461;       // rubbish of old presets is kept
    ImageSequenceOutputSettings loadedPictures;
    ASSERT_TRUE (loadedPictures.LoadSettingsFromStr (pictures.SaveSettingsAsStr()));
    EXPECT_EQ (loadedPictures.SaveSettingsAsStr(), pictures.SaveSettingsAsStr());
    EXPECT_EQ (loadedPictures.CreateCopy()->SaveSettingsAsStr(), pictures.SaveSettingsAsStr());
}

// Then colours have to be multiplied by the alpha, or soft edges would be written as hard ones.
TEST (OutputSettings, knowWhichPicturesHaveNoAlpha)
{
    // usually is what holds at depth 0, and at32 what holds when the pictures are 32 deep. BMP is
    // the case where the two differ, while JPEG has no alpha at either depth.
    struct Case { ImageSequenceType type; bool usually, at32; };

    for (auto& c : { Case { PNGSequence, false, false }, { TargaSequence, false, false }, { BMPSequence, true, false },
                     { JPEGSequence, true, true } })
        for (int depth : { 0, 32 })
        {
            ImageSequenceOutputSettings pictures, loaded;
            pictures.SetImageSequenceType (c.type);
            // This is checked before the depth is set, so it shows what the type alone gives. The
            // loaded object has to work the flag out from type and depth together.
            EXPECT_EQ (pictures._is24Bit, c.usually);
            pictures.imageOptions.depth = depth;
            ASSERT_TRUE (loaded.LoadSettingsFromStr (pictures.SaveSettingsAsStr()));
            EXPECT_EQ (loaded._is24Bit, depth == 32 ? c.at32 : c.usually) << depth;
        }
}

TEST (OutputSettings, oldAndDamagedTextsLoadOrChangeNothing)
{
    // These two are set first because the short text below has no values for them, and they must
    // still be there after it is loaded.
    QuickTimeOutputSettings s;
    s._separateAudio = true;
    s._outputAudioFormat = OutputFormatAIFF;

    // Without the last two values, which keep theirs; a "$" in the name all the same.
    ASSERT_TRUE (s.LoadSettingsFromStr ("/A$B$C.mov$1$640$480$90$25.000000$1$0$1$1919706400$32$1024$1024$1966080$24$0$-32768$256$256$"));
    EXPECT_EQ (s._outputFileName, "/A$B$C.mov");
    EXPECT_EQ (s._outputWidth, 640);
    EXPECT_EQ (s._outputAudioFormat, OutputFormatAIFF);
    EXPECT_TRUE (s._separateAudio);

    // Written with the other byte order: depth 24 reads 6144.
    ASSERT_TRUE (s.LoadSettingsFromStr (
        "/A.mov$1$640$480$90$25.000000$1$0$1$543517810$6144$262144$262144$7680$402653184$0$8454143$65536$65536$1$0$"));
    // The whole numbers of the codec are turned round byte by byte: 262144 is 0x00040000 and
    // becomes 0x00000400 = 1024, and 8454143 is 0x0080ffff and becomes 0xffff8000 = -32768. Width,
    // height and rate are in normal order in the same text.
    EXPECT_EQ (s._mec.codec, media::FourCC ('rle '));
    EXPECT_EQ (s._mec.depth, 24);
    EXPECT_EQ (s._mec.quality, 1024);
    EXPECT_EQ (s._mec.keyFrameEvery, 24);
    EXPECT_EQ (s._mec.frameDuration, -32768);
    EXPECT_EQ (s._mec.minQuality, 256);
    EXPECT_TRUE (s._is24Bit);

    const auto before = s.SaveSettingsAsStr();

    // The last text has all its values but an "x" for the width. The name before it can be read,
    // so values may be taken over only when the whole text has proved good.
    for (auto* text : { "", "$$$$", "/A.mov$1$640$480",
                        "/A.mov$1$x$480$90$25.000000$1$0$1$1$32$1024$1024$1966080$24$0$-32768$256$256$1$0$" })
    {
        EXPECT_FALSE (s.LoadSettingsFromStr (text)) << text;
        EXPECT_EQ (s.SaveSettingsAsStr(), before);
    }

    // A depth of 16 is refused.
    EXPECT_FALSE (s.SetDepth (16));
    EXPECT_TRUE (s.SetDepth (32));
    EXPECT_EQ (s._mec.depth, 32);
}

// The dialogs of the compression: what they offer follows the codec, and cancelling changes nothing.
TEST (OutputSettings, theUserChoosesTheCompression)
{
    // Makes an answer that picks the entry by its text. An entry that is not in the list changes
    // nothing, and the checks after it have to notice. The notification is sent at once, so lists
    // that depend on this one are up to date when the call returns.
    const auto choose = [] (const char* list, const char* entry)
    {
        return [=] (juce::Component& dialog)
        {
            auto& window = dynamic_cast<juce::AlertWindow&> (dialog);
            auto* box = window.getComboBoxComponent (list);

            for (int i = 0; i < box->getNumItems(); ++i)
                if (box->getItemText (i) == entry)
                    box->setSelectedItemIndex (i, juce::sendNotificationSync);
        };
    };

    QuickTimeOutputSettings movie;
    // The dialog does not offer this codec and shows "Animation" in its place. Cancelling must
    // keep the stored one all the same.
    movie._mec.codec = 'SVQ3';
    {
        // The answers are used in order, one for each dialog: the first DoUserDialog is cancelled,
        // the second goes through the choices.
        test::ModalAnswers answers ({ test::ModalAnswers::click ("Cancel"), [&] (juce::Component& dialog)
        {
            auto& window = dynamic_cast<juce::AlertWindow&> (dialog);
            const auto shown = [&] (const char* list) { return window.getComboBoxComponent (list)->getText(); };
            EXPECT_EQ (shown ("codec"), "Animation");
            choose ("codec", "H.264") (dialog);
            // H.264 leaves only "Colors", and going back to PNG brings the alpha back. The depth
            // stored at the end is that of the last choice, 24.
            EXPECT_EQ (shown ("depth"), "Colors");
            choose ("codec", "PNG") (dialog);
            EXPECT_EQ (shown ("depth"), "Colors and alpha") << "one that was only tried takes nothing away";
            choose ("codec", "H.264") (dialog);
            test::ModalAnswers::click ("OK") (dialog);
        } });

        EXPECT_FALSE (movie.DoUserDialog());
        EXPECT_EQ (movie._mec.codec, media::FourCC ('SVQ3'));
        EXPECT_TRUE (movie.DoUserDialog());
    }
    EXPECT_EQ (movie._mec.codec, media::FourCC ('avc1'));
    EXPECT_EQ (movie._mec.depth, 24);
    EXPECT_TRUE (movie._is24Bit);

    ImageSequenceOutputSettings pictures;
    // The earlier answers ended with their block, so this dialog gets its own.
    test::ModalAnswers answers ({ [&] (juce::Component& dialog)
                                  {
                                      choose ("depth", "Colors") (dialog);
                                      test::ModalAnswers::click ("OK") (dialog);
                                  } });
    EXPECT_TRUE (pictures.DoUserDialog());
    EXPECT_EQ (pictures.imageOptions.depth, 24);
    EXPECT_TRUE (pictures._is24Bit);
}
