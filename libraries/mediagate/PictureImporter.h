// What the importers of single pictures share: one picture, whatever the frame.
#pragma once

#include <mediagate/Importer.h>

// At the size of `out`; transparent without a picture.
void showPicture (const Canvas*, Canvas& out);

class PictureImporter : public Importer
{
public:
    void getFrameAtIndex (Canvas& out, const FrameRequest&) override;

protected:
    // Frames that are being served keep the earlier picture.
    void setPicture (std::shared_ptr<const Canvas>);
    std::shared_ptr<const Canvas> getPicture() const;

private:
    mutable std::mutex mutex;
    std::shared_ptr<const Canvas> picture;
};
