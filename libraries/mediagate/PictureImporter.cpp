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

void PictureImporter::getFrameAtIndex (Canvas& out, const FrameRequest&)
{
    const auto current = getPicture();

    if (current == nullptr)
        out.Fill (0);
    else if (current->getWidth() == out.getWidth() && current->getHeight() == out.getHeight())
        std::copy_n (current->getFrameBuffer(), current->getWidth() * current->getHeight(), out.getFrameBuffer());
    else
        CanvasFunctions::ScaleNN_32_LE (current->getFrameBuffer(), current->getWidth(), current->getHeight(),
                                        out.getWidth(), out.getHeight(), out.getFrameBuffer());
}
