/*
 * Fills a new catalog with the presets of the table below, as a step bound to
 * ProgramStep::windowShown. For a catalog that isn't new it only calls KeptPresets::save().
 * Otherwise one transaction clears the rows of these four kinds, adds the table and lets
 * KeptPresets::restore() follow.
 */
#include <korvane3/frame/ProgramStep.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/database/KeptPresets.h>
#include <kit/database/PresetsDB.h>

// The presets that come with the program. Each kind has its own form: the settings of a writer of movies or pictures; width,
// height, pixel aspect ratio and frame rate; the canvas of stills and texts as a document; rate, depth and channels.
struct Preset
{
    // The type must be spelled exactly as in the DELETE below, including the two spaces in
    // "TzFonts  Canvas". A new kind has to be added there too, or its old rows would stay.
    const char *type, *value, *name;
};

// Paper sizes are inches times resolution: Letter is 8.5 x 300 = 2550 by 11 x 300 = 3300. The
// third number of a video canvas stretches the width: 720 x 1.0666 is about 768, and 768 by 576 is
// 4:3.
static constexpr Preset presets[]
{
    { "Video Output", "3,1,4,0$1$720$486$399$29.969999$1$0$0$543517810$8192$262144$0$1391992064$0$0$-32768$65536$65536$",
      "QT Animation with Alpha" },
    { "Video Output", "3,2,4,0$1$720$486$399$29.969999$1$0$0$543517810$6144$262144$512$1391992064$0$0$0$65536$65536$", "QT Animation" },
    { "Video Output", "3,1,11,0$3$720$486$399$29.969999$1$0$1414547779$#####$0$18$1$398819787$0$398832816$32$",
      "Targa Sequence with Alpha" },
    { "Video Output", "3,1,9,0$3$720$486$399$29.969999$1$0$1347307366$#####$0$97$0$1633903461$21$1633903461$32$",
      "PNG Sequence with Alpha" },
    { "Video Canvas", "1920,1080,1.0,29.97",   "1920 X 1080 NTSC (29.97)(1.0)" },
    { "Video Canvas", "1920,1080,1.0,25",      "1920 X 1080 PAL (25)(1.0)" },
    { "Video Canvas", "720,486,0.9,29.97",     "720 X 486 NTSC (29.97)(0.9)" },
    { "Video Canvas", "720,480,0.9,29.97",     "720 X 480 NTSC (29.97)(0.9)" },
    { "Video Canvas", "720,576,1.0666,25",     "720 X 576 PAL (25)(1.0666)" },
    { "Video Canvas", "720,480,1.2,29.97",     "720 X 480 NTSC Widescreen (29.97)(1.2)" },
    { "Video Canvas", "720,576,1.42,25",       "720 X 576 PAL Widescreen (25)(1.42)" },
    { "Video Canvas", "1280,720,1.0,24",       "1280 X 720(24)(1.0)" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='1000' Height='1000' Resolution='72' RUnit='10' CUnit='1'/>", "Default" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='3508' Height='4961' Resolution='300' RUnit='10' CUnit='1'/>", "A3 - Paper" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='2480' Height='3508' Resolution='300' RUnit='10' CUnit='1'/>", "A4 - Paper" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='1748' Height='2480' Resolution='300' RUnit='10' CUnit='1'/>", "A5 - Paper" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='1240' Height='1748' Resolution='300' RUnit='10' CUnit='1'/>", "A6 - Paper" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='1920' Height='1080' Resolution='72' RUnit='10' CUnit='1'/>", "HD 1080" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='1280' Height='720' Resolution='72' RUnit='10' CUnit='1'/>", "HD 720" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='720' Height='480' Resolution='72' RUnit='10' CUnit='1'/>", "NTSC DV" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='720' Height='576' Resolution='72' RUnit='10' CUnit='1'/>", "PAL DV" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='2550' Height='3300' Resolution='300' RUnit='10' CUnit='1'/>", "Letter" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='2550' Height='4200' Resolution='300' RUnit='10' CUnit='1'/>", "Legal" },
    { "TzFonts  Canvas", "<LettrifyCanvas Width='3300' Height='5100' Resolution='300' RUnit='10' CUnit='1'/>", "Tabloid" },
    { "Audio",        "96 KHz,24 bits,Stereo", "Superior Quality" },
    { "Audio",        "48 KHz,16 bits,Stereo", "DV Quality" },
    { "Audio",        "44 KHz,16 bits,Stereo", "CD Quality" }
};

static void addDefaultPresets()
{
    auto& database = *Databasefunc::Instance();

    if (! KeptPresets::isCatalogNew())
        return KeptPresets::save();

    database.inTransaction ([&]
    {
        // Rows with another presetSource or of other types stay. The text is broken inside 'Video
        // Canvas', so the space that ends the first half belongs to the name.
        bool isWritten = database.InsertExec ("DELETE FROM Presets_Table WHERE presetSource = 0 AND presetType IN ('Video Output', 'Video "
                                              "Canvas', 'TzFonts  Canvas', 'Audio')");

        // After the first failure the loop runs on, but no further record is tried, and the lambda
        // returns false.
        for (const auto& preset : presets)
            isWritten = isWritten && PresetsDB::addPresetRecord ({ preset.type, preset.value, preset.name, 0 });

        // Has to follow the DELETE, which would otherwise remove restored rows of these kinds
        // whose source is 0. It is left out if anything before it failed.
        return isWritten && KeptPresets::restore();
    });
}

static const ProgramStep step { ProgramStep::windowShown, addDefaultPresets };
