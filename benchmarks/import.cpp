// A volume enters the catalog, beside a shell that runs the same statements from a file.
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <benchmarks/Case.h>

namespace
{
    using juce::File;
    using juce::String;

    constexpr int categories = 5, itemsInCategory = 400;

    String document()
    {
        juce::Random random (1);
        String text ("<product id=\"Clipvault HD\" version=\"1\"><volume id=\"Bench\" preview_discid=\"BENCH_D01\" "
                     "preview_install_dir=\"Korvane3\">"
                     "<disc id=\"BENCH_D01\" number=\"1\"><parent id=\"Source\">");

        for (int c = 0; c < categories; ++c)
        {
            text << "<category id=\"Category " << c << "\" preview_path_on_disc=\"Korvane3/\">\n";

            for (int i = 0; i < itemsInCategory; ++i)
            {
                text << "<content id=\"CV" << c << "_" << i << "\" name=\"Item " << i
                     << "\" type=\"1\" description=\"Drawn loop\" frames=\"900\" originalfps=\"29.97\" "
                        "resx=\"1920\" resy=\"1080\" resolution=\"hd\" original_field_type=\"0\" contentType=\"1\" numOfPreviews=\"7\" "
                        "sourceFileSize=\"1.5\"><keywords>";

                for (int k = 0; k < 8; ++k)
                    text << (k > 0 ? ", " : "") << "word" << random.nextInt (100);

                text << "</keywords></content>\n";
            }

            text << "</category>";
        }

        return text + "</parent></disc></volume></product>";
    }

    File documentFile()
    {
        const auto file = File::getSpecialLocation (File::tempDirectory).getChildFile ("BENCH_D01.xml");

        if (! file.existsAsFile())
            file.replaceWithText (document());

        return file;
    }

    void freshCatalog()
    {
        Databasefunc::DestroyInstance();
        Databasefunc::getCatalogFile().deleteFile();
        Databasefunc::CreateCatalog();
        KorvaneDB::select (SqlStatement ("SELECT 1"));
    }

    void import (benchmark::State& state)
    {
        const auto file = documentFile();

        for (auto _ : state)
        {
            state.PauseTiming();
            freshCatalog();
            state.ResumeTiming();

            if (importCatalogDocument (file) != ProcedureStatus::Success)
                state.SkipWithError ("The import failed");
        }
    }

    // What the import wrote, as statements.
    File statements()
    {
        const auto file = File::getSpecialLocation (File::tempDirectory).getChildFile ("import.sql");
        freshCatalog();
        importCatalogDocument (documentFile());
        String text ("BEGIN;\n");

        for (auto* table : { "All_Products_Table", "Category_Info_Table", "Products_Data_Table", "Keywords_Info_Table" })
            for (const auto row : KorvaneDB::select (SqlStatement ("SELECT * FROM ").name (table)))
            {
                juce::StringArray names, values;

                for (int i = 0; i < (int) row.getNames()->size(); ++i)
                    if (! row.value (i).empty())
                    {
                        names.add (String ((*row.getNames())[(size_t) i]));
                        values.add (row.text (i).quoted ('\''));
                    }

                text << "INSERT INTO " << table << " (" << names.joinIntoString (", ") << ") VALUES ("
                     << values.joinIntoString (", ") << ");\n";
            }

        file.replaceWithText (text + "COMMIT;\n");
        return file;
    }

    void runShell (benchmark::State& state)
    {
        const auto file = statements();
        const auto command = "sqlite3 '" + Databasefunc::getCatalogFile().getFullPathName() + "' < '" + file.getFullPathName() + "'";

        for (auto _ : state)
        {
            state.PauseTiming();
            freshCatalog();
            Databasefunc::DestroyInstance();
            state.ResumeTiming();

            if (std::system (command.toRawUTF8()) != 0)
                state.SkipWithError ("sqlite3 failed");
        }
    }

    const Case importVolume { "D3", "import 2,000 items", 0.6, import, runShell };
}
