/*
 * Turns a movie into a header, a seek table and JPEG pictures, in one pass over the frames. The
 * table's size follows from the number of frames, so its room is filled with zeros first and the
 * offsets, gathered in memory meanwhile, are written over it at the end. One pixel buffer serves
 * both pictures of a frame, so the colours have to be out before the alpha replaces them.
 */
#include <platform/media/Movie.h>
#include <platform/media/Still.h>
#include <qffcodec/CgImageEncoder.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/FrameStream.h>

using juce::uint32;

// The fields take 48 bytes and the zeros behind them 128, together the 176 of headerSize. A new
// field has to take its bytes from the zeros, or the table moves.
static void writeHeader (juce::OutputStream& out, const media::MovieReader::Info& info, bool withAlpha)
{
    out.writeInt (FrameStream::headerSize);
    out.writeInt ((int) 'Cgm ');
    out.writeInt (0);
    out.writeInt (info.width);
    out.writeInt (info.height);
    out.writeInt (1 << 16);                         // played at its own speed
    out.writeDouble (info.hSpacing / (double) info.vSpacing);
    out.writeInt (withAlpha ? (int) 'JPga' : (int) 'JPEG');
    out.writeInt64 (info.frames);
    out.writeInt ((int) info.fields);
    out.writeRepeatedByte (0, 128);
}

bool EncodeCGMMovie (const juce::String& path, juce::OutputStream* out, int quality, bool encipher)
{
    if (out == nullptr)
        return false;

    try
    {
        media::MovieReader movie (juce::File::getCurrentWorkingDirectory().getChildFile (path));
        const auto& info = movie.info();
        const bool withAlpha = info.depth == 32;
        const auto numPictures = (size_t) info.frames * (withAlpha ? 2 : 1);
        const auto start = out->getPosition();

        std::vector<uint32> frame ((size_t) info.width * (size_t) info.height);
        const media::Pixels pixels { frame.data(), info.width, info.height };
        juce::MemoryOutputStream table;

        writeHeader (*out, info, withAlpha);
        // Two 64-bit offsets a picture: 100 frames with alpha make 200 pictures and 3200 bytes.
        out->writeRepeatedByte (0, 16 * numPictures);

        const auto writePicture = [&]
        {
            auto picture = media::encodeJpeg (pixels, CgImageEncoder::jpegPercent (quality));

            if (encipher)
                EncryptFrame (static_cast<char*> (picture.getData()), picture.getSize());

            // Counted from the movie's first byte, not the stream's, so the offsets still hold
            // when the movie is copied into a container.
            table.writeInt64 (out->getPosition() - start);
            const bool written = out->write (picture.getData(), picture.getSize());
            table.writeInt64 (out->getPosition() - start);
            return written;
        };

        for (int i = 0; i < info.frames; ++i)
        {
            if (! movie.frame (i, pixels) || ! writePicture())
                return false;

            if (! withAlpha)
                continue;

            // Spreads alpha over the three colour bytes as an opaque grey: 0x80123456 becomes
            // 0xff808080.
            for (auto& pixel : frame)
                pixel = 0xff000000 | (pixel >> 24) * 0x010101;

            if (! writePicture())
                return false;
        }

        // The stream is left behind the last picture, where the caller can go on writing.
        const auto end = out->getPosition();
        return info.frames > 0
            && out->setPosition (start + FrameStream::headerSize) && out->write (table.getData(), table.getDataSize())
            && out->setPosition (end);
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return false;
    }
}
