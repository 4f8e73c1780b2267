// The pictures of a page of thumbnails, and of a whole volume, beside a loop over the JPEG library.
#include <korvane3/browser/grid/ThumbnailPack.h>
#include <benchmarks/Case.h>
#include <platform/media/Still.h>
#include <turbojpeg.h>

namespace
{
    // Compares ThumbnailPack, asked for up to 60 pictures at a time, with a plain loop that reads
    // and decodes one picture after the other. Both take the same file of 2,000 drawn JPEG
    // pictures, which getPackFile makes when it is missing. The file has 4 bytes, then a table of
    // 64-bit offsets, then each picture as its length and its data. Each side runs once for a page
    // and once for the whole volume.
    constexpr int numPictures = 2000, width = 160, height = 120;

    juce::MemoryBlock drawPicture (int number)    // about 9 KB
    {
        // Seeded with the number, so a picture comes out the same whenever the file is made.
        juce::Random random (number);
        std::vector<juce::uint32> pixels;

        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                pixels.push_back (juce::Colour::fromHSV ((float) number / numPictures, 0.6f,
                                                         0.5f + 0.4f * std::sin ((float) (x * y) / 900.0f), 1.0f)
                                      .interpolatedWith (juce::Colour ((juce::uint32) random.nextInt() | 0xff000000), 0.12f).getARGB());

        return media::encodeJpeg ({ pixels.data(), width, height }, 80);
    }

    juce::File getPackFile()
    {
        const auto file = juce::File::getSpecialLocation (juce::File::tempDirectory).getChildFile ("bench.tpk");

        // A file from an earlier run is taken as it is, so a change to the pictures or the layout
        // shows only after bench.tpk has been deleted.
        if (file.existsAsFile())
            return file;

        juce::MemoryOutputStream pictures, pack;
        pack.writeInt (0);

        for (int i = 0; i < numPictures; ++i)
        {
            // Offsets count from the start of the file and point at the length before the picture.
            // The first is 4 + 8 * 2000 = 16004; if that picture has 9000 bytes, the second is
            // 16004 + 4 + 9000 = 25008.
            pack.writeInt64 ((juce::int64) (4 + 8 * numPictures + pictures.getDataSize()));
            const auto picture = drawPicture (i);
            pictures.writeInt ((int) picture.getSize());
            pictures << picture;
        }

        pack << pictures.getMemoryBlock();
        file.replaceWithData (pack.getData(), pack.getDataSize());
        return file;
    }

    // As the grid does while the user scrolls: the pages seen last stay.
    void decode (benchmark::State& state, int number)
    {
        constexpr int inPage = 60;
        const ThumbnailPack pack (getPackFile());
        std::array<std::vector<juce::Image>, 10> pages;
        size_t next = 0;

        for (auto _ : state)
        {
            for (int first = 0; first < number; first += inPage)
            {
                // The last page can be shorter: 2,000 pictures make 33 pages of 60 and one of 20.
                std::vector<int> entries ((size_t) std::min (inPage, number - first));
                std::iota (entries.begin(), entries.end(), first);
                // The ten pages are a ring, so the eleventh takes the place of the first, whose
                // images are freed within the measured time.
                auto& page = pages[next++ % pages.size()];
                page = pack.getImages (entries);

                if (! page.back().isValid())
                    state.SkipWithError ("No picture");
            }
        }
    }

    void loop (benchmark::State& state, int number)
    {
        const auto path = getPackFile().getFullPathName().toStdString();
        auto* decoder = tjInitDecompress();

        for (auto _ : state)
        {
            auto* file = std::fopen (path.c_str(), "rb");

            for (int i = 0; i < number; ++i)
            {
                juce::int64 offset = 0;
                int size = 0;
                std::fseek (file, 4 + 8 * i, SEEK_SET);
                bool isRead = std::fread (&offset, sizeof offset, 1, file) == 1;
                std::fseek (file, (long) offset, SEEK_SET);
                isRead = isRead && std::fread (&size, sizeof size, 1, file) == 1;
                // Three bytes for each pixel, 57,600 in all, as TJPF_BGR writes them; the 0 for
                // the pitch below means rows without gaps.
                std::vector<unsigned char> data ((size_t) size), pixels (width * height * 3);
                isRead = isRead && std::fread (data.data(), data.size(), 1, file) == 1;

                if (! isRead || tjDecompress2 (decoder, data.data(), data.size(), pixels.data(), width, 0, height, TJPF_BGR, 0) != 0)
                    state.SkipWithError ("No picture");
            }

            std::fclose (file);
        }

        tjDestroy (decoder);
    }

    Case::Side forPictures (void (*side) (benchmark::State&, int), int number)    { return [=] (auto& state) { side (state, number); }; }

    const Case page   { "E1", "page of 60 thumbnails", 0.2, forPictures (decode, 60), forPictures (loop, 60) };
    const Case volume { "E2", "2,000 thumbnails", 0.15, forPictures (decode, numPictures), forPictures (loop, numPictures) };
}
