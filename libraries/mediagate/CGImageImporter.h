// Reads the program's own still format (".cgi"), from a file or a container entry. Frames are served at the encoded size.
#pragma once

#include <mediagate/PictureImporter.h>

class CGImageImporter : public PictureImporter
{
public:
    bool initWithMedia (const MediaAttribute&) override;
    void setMovieBox (long, long, bool) override {}
};
