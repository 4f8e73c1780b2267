/*
 * Serves one shared picture for whatever frame is asked for. The mutex guards just the pointer,
 * and drawing goes on outside it, so a new picture can be set meanwhile. showPicture needs no
 * importer and draws any canvas at the size of the target.
 */
#include <mediagate/PictureImporter.h>
#include <rasterdeck/Canvas.h>

void PictureImporter::setPicture (std::shared_ptr<const Canvas> newPicture)
{
    const std::scoped_lock lock (mutex);
    picture = std::move (newPicture);
}

std::shared_ptr<const Canvas> PictureImporter::getPicture() const
{
    const std::scoped_lock lock (mutex);
    return picture;
}

// The temporary pointer lives until showPicture returns, which keeps the picture alive even if
// setPicture replaces it.
void PictureImporter::getFrameAtIndex (Canvas& out, const FrameRequest&)    { showPicture (getPicture().get(), out); }

void showPicture (const Canvas* picture, Canvas& out)
{
    if (picture == nullptr)
        out.Fill (0);
    else if (picture->getWidth() == out.getWidth() && picture->getHeight() == out.getHeight())
        std::copy_n (picture->getFrameBuffer(), picture->getWidth() * picture->getHeight(), out.getFrameBuffer());
    else
        CanvasFunctions::ScaleNN_32_LE (picture->getFrameBuffer(), picture->getWidth(), picture->getHeight(),
                                        out.getWidth(), out.getHeight(), out.getFrameBuffer());
}
