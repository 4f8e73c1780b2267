#include <korvane3/downloads/TzDownloadPlayer.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preview/LinePlayers.h>
#include <korvane3/preview/PreviewSource.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/QFFileReader.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;

static const ProgramStep step { ProgramStep::beforeWindow, [] { LinePlayers::get().newItemPlayer = [] { return std::make_unique<TzDownloadPlayer>(); }; } };

static constexpr const char *documentSuffix = "qdf", *packageSuffixes = "tzTexture;tzPattern;tzgradient;tzgramatte;tzlayout;tzGrainblend;tzcta";

bool TzDownloadPlayer::isNeededFor (const juce::String& previewFile)
{
    const auto file = File::createFileWithoutCheckingPath (previewFile);
    return file.hasFileExtension (documentSuffix) || file.hasFileExtension (packageSuffixes);
}

// The largest one that the package has to show.
static juce::Image pictureIn (const File& package)
{
    QFFileReader reader;

    if (! reader.LoadFile (package.getFullPathName()))
        return {};

    for (const auto type : { QFFContentType::preview, QFFContentType::thumbnail })
        for (const auto& name : type == QFFContentType::preview ? reader.GetPreviewFileNames() : reader.GetThumbNailNames())
            if (const auto entry = reader.Describe (name, type))
            {
                EntryStream stream (*entry);

                if (auto image = stream.openedOk() ? juce::ImageFileFormat::loadFrom (stream) : juce::Image(); image.isValid())
                    return image;
            }

    return {};
}

bool TzDownloadPlayer::playItem (KvBatchItemDS* item)
{
    unloadMovie();
    const auto preview = item != nullptr ? findPreview (*item) : PreviewSource();

    if (preview.movie == File())
    {
        notice = preview.problem.trim();
        return false;
    }

    if (! preview.movie.hasFileExtension (documentSuffix))
    {
        show (pictureIn (preview.movie));
        return picture.isValid();
    }

    documents.importImage (preview.movie, false, [player = SafePointer<TzDownloadPlayer> (this), load = loads] (std::unique_ptr<ImageReader> document)
    {
        const auto image = document != nullptr ? juce::ImageFileFormat::loadFrom (document->previewImage.getData(), document->previewImage.getSize()) : juce::Image();
        juce::MessageManager::callAsync ([=] { if (player != nullptr && player->loads == load) player->show (image); });
    });
    return true;
}

// The picture may still be on its way.
void TzDownloadPlayer::LoadTzPlayerForCommunityBrowser (const File& file)
{
    unloadMovie();
    show (file.existsAsFile() ? juce::ImageFileFormat::loadFrom (file) : juce::Image ("Loading.png"_skin));
}

void TzDownloadPlayer::show (const juce::Image& image)
{
    picture = image;
    notice = image.isValid() ? "" : unplayablePreview;
    repaint();
}

void TzDownloadPlayer::unloadMovie()
{
    documents.stop();
    ++loads;
    picture = {};
    notice.clear();
    repaint();
}

void TzDownloadPlayer::paint (juce::Graphics& g)
{
    constexpr int margin = 10;
    auto& skin = SkinSelector::getSkinInstance();
    const auto area = getLocalBounds().reduced (margin);
    g.fillAll (skin.getPlayerBackgroundColour());

    if (picture.isValid())
    {
        const juce::RectanglePlacement fit (juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
        g.drawImage (picture, area.toFloat(), fit);
        return;
    }

    g.setColour (skin.getPlayerTextColour());
    g.setFont (skin.getFont (13));
    g.drawFittedText (notice, area, juce::Justification::centred, 3, 1.0f);
}
