/*
 * Reads a document's file into memory, lets the format's own reader make layers of it, and looks
 * after those layers afterwards. Reading stops by exception, either for damage or because the
 * progress callback said no, and load turns both into a result. Sizes and memory go through
 * setSize, makeBounds, newPixels and newMask, which refuse what is too large. The pixels of all
 * open documents are counted together, and each document gives its share back when it loads anew,
 * fails or goes.
 */
#include <qdfcore/DocumentBytes.h>
#include <qdfcore/PSDImage.h>
#include <qdfcore/QDFImage.h>
#include <toolkit/FreeMemory.h>
#include <toolkit/RegularFile.h>
#include <toolkit/WorkPool.h>
#include <sys/stat.h>
#include <unistd.h>

namespace
{
    // Thrown when the progress callback returns false. To load this is no error: the result is 0.
    struct Ended {};

    constexpr int64_t mostPixels = 1 << 28, farthest = 1 << 24;      // of one picture; of an edge from the document's corner
}

std::unique_ptr<ImageReader> ImageReader::forFile (const juce::File& file)
{
    if (file.hasFileExtension ("psd"))
        return std::make_unique<PSDImage>();

    return file.hasFileExtension ("qdf") ? std::make_unique<QDFImage>() : nullptr;
}

//---- Files

// On all cores: the memory for a large file is new, and to touch it for the first time takes longer than to read.
static bool readWhole (int file, uint8_t* to, size_t size)
{
    constexpr long piece = 2 << 20;
    std::atomic<bool> isWhole { true };

    inBands ((long) size, piece, [&] (long first, long end)
    {
        // pread has its own offset, so the threads can share one handle. It may read less than
        // asked, and the loop then goes on with the rest. 0 means that the file has become shorter
        // and -1 an error: both end the reading in all bands.
        for (ssize_t count; first < end && isWhole; first += count)
            if ((count = pread (file, to + first, (size_t) (end - first), first)) <= 0)
            {
                isWhole = false;
                return;
            }
    });

    return isWhole;
}

template <typename Read>
int ImageReader::load (const juce::File& file, Read readBytes)
{
    layers.clear();
    flatImage.reset();
    previewImage.reset();
    width = height = 0;
    forgetPixels();

    const int handle = openRegularFile (file.getFullPathName().toRawUTF8());

    if (handle < 0)
        return resultOfMissingFile();

    // Closes the file on every way out, also for exceptions that aren't caught here.
    const juce::ScopeGuard closeFile { [=] { close (handle); } };
    struct stat about {};
    const auto size = fstat (handle, &about) == 0 ? (size_t) about.st_size : 0;
    // Counted in pixels of four bytes and rounded up: 5 bytes take 2.
    const auto memory = FrameMemory::scratch ((size + 3) / 4);
    int result = -1;

    try
    {
        if (size > 0 && memory.data() != nullptr && readWhole (handle, (uint8_t*) memory.data(), size))
        {
            // The bytes last only until load returns, so a reader has to copy what it keeps.
            readBytes (DocumentBytes (memory.data(), size));
            return 0;
        }
    }
    catch (const DamagedDocument& damage)
    {
        result = damage.result;
    }
    catch (const Ended&)
    {
        result = 0;
    }

    // Reached after damage, an early end or a failed read: layers that were finished by then go,
    // too, and their pixels are no longer counted.
    layers.clear();
    forgetPixels();
    return result;
}

int ImageReader::loadFile (const juce::File& file, const Progress& progress)
{
    return load (file, [&] (DocumentBytes bytes)
    {
        // Having the bytes in memory counts as the first 5 percent.
        if (progress && ! progress (0.05f))
            throw Ended();

        read (bytes, progress);
    });
}

int ImageReader::loadPreview (const juce::File& file)
{
    return load (file, [this] (DocumentBytes bytes) { readPreview (bytes); });
}

void ImageReader::readPreview (DocumentBytes file)    { read (file, {}); }

void ImageReader::setSize (int64_t newWidth, int64_t newHeight)
{
    // The edges are checked first, so the product stays far below what 64 bits hold. 16000 by
    // 16000 passes; 20000 by 20000 is more than 268,435,456 pixels and is refused.
    if (newWidth < 0 || newHeight < 0 || newWidth > farthest || newHeight > farthest || newWidth * newHeight > mostPixels)
        throw DamagedDocument();

    width = (int) newWidth;
    height = (int) newHeight;
}

juce::Rectangle<int> ImageReader::makeBounds (int left, int top, int right, int bottom) const
{
    const bool isNear = std::min (left, top) >= -farthest && std::max (right, bottom) <= farthest;

    // Far edges are refused before any subtraction, which could otherwise overflow an int. Empty
    // bounds pass: adjustment layers have them.
    if (! isNear || right < left || bottom < top || (int64_t) (right - left) * (bottom - top) > mostPixels)
        throw DamagedDocument();

    return juce::Rectangle<int>::leftTopRightBottom (left, top, right, bottom);
}

static std::atomic<size_t> pixelsOfAll { 0 };    // documents

// The exchange leaves 0 behind, so a second call takes nothing off twice.
void ImageReader::forgetPixels()    { pixelsOfAll -= pixelsRead.exchange (0); }

void ImageReader::countPixels (size_t number)
{
    // Half of the machine's memory, in pixels: 8192 megabytes allow 1,073,741,824.
    static const auto most = (size_t) juce::SystemStats::getMemorySizeInMegabytes() * 1024 * 1024 / 2 / sizeof (uint32_t);
    // Both counts grow before the check, so they agree even when it throws, and forgetPixels can
    // take the number off again.
    pixelsRead += number;

    if ((pixelsOfAll += number) > most)
        throw DamagedDocument();
}

static size_t numPixels (juce::Rectangle<int> bounds)    { return (size_t) bounds.getWidth() * (size_t) bounds.getHeight(); }

std::vector<uint8_t> ImageReader::newMask (juce::Rectangle<int> bounds)
{
    countPixels (numPixels (bounds) / sizeof (uint32_t));    // one byte each

    // Asked beforehand, because the vector would throw std::bad_alloc, which load doesn't catch.
    if (! hasMemoryFor (numPixels (bounds)))
        throw DamagedDocument();

    return std::vector<uint8_t> (numPixels (bounds));
}

FrameMemory ImageReader::newPixels (juce::Rectangle<int> bounds)
{
    const auto number = numPixels (bounds);
    countPixels (number);
    auto memory = FrameMemory::scratch (number);

    if (memory.size() != number)
        throw DamagedDocument();

    return memory;
}

void ImageReader::inPieces (int pieces, float done, const Progress& progress, const std::function<void (int)>& work)
{
    std::mutex reporting;
    int finished = 0;
    std::atomic<bool> ended { false };

    WorkPool::run (pieces, [&] (int i)
    {
        if (ended)
            return;

        work (i);
        // One report at a time, with a count that only rises. From 0.2 on, the second of 4 pieces
        // reports 0.2 + 0.8 * 2 / 4 = 0.6.
        const std::lock_guard hold (reporting);

        if (progress && ! ended && ! progress (done + (1 - done) * (float) ++finished / (float) pieces))
            ended = true;
    });

    // Thrown here, on the calling thread, and not inside the pool. Pieces already begun are
    // finished, the others skipped.
    if (ended)
        throw Ended();
}

//---- Layers

LayerData* ImageReader::getLayerDataAtIndex (int i)
{
    return juce::isPositiveAndBelow (i, getLayerCount()) ? &layers[(size_t) i] : nullptr;
}

void ImageReader::moveLayer (int from, int to)
{
    // The layers between move up by one: from 3 to 1, a b c d becomes a d b c. Pointers to these
    // layers then show others. Any other direction or a wrong index does nothing.
    if (to >= 0 && to < from && from < getLayerCount())
        std::rotate (layers.begin() + to, layers.begin() + from, layers.begin() + from + 1);
}

bool ImageReader::isLayerVisible (int i) const
{
    const auto* layer = getLayerDataAtIndex (i);
    return layer != nullptr && layer->isVisible();
}

void ImageReader::changeLayerVisibility (int i)
{
    if (auto* layer = getLayerDataAtIndex (i))
        layer->SetVisible (! layer->isVisible());
}

bool ImageReader::isLayerVisible (int i, LayerData::LayerKind effect) const
{
    // The first effect of this kind decides, even if there are more.
    if (const auto* layer = getLayerDataAtIndex (i))
        for (auto& child : layer->children)
            if (child.kind == effect)
                return child.isVisible();

    return false;
}

void ImageReader::changeLayerVisibility (int i, LayerData::LayerKind effect)
{
    // Turns over each effect of this kind by itself, so two that differ still differ afterwards.
    if (auto* layer = getLayerDataAtIndex (i))
        for (auto& child : layer->children)
            if (child.kind == effect)
                child.SetVisible (! child.isVisible());
}
