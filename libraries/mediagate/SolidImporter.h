// Frames of one opaque colour.
#pragma once

#include <mediagate/Importer.h>

class SolidImporter : public Importer
{
public:
    bool initWithMedia (const MediaAttribute&) override;
    void getFrameAtIndex (Canvas& out, const FrameRequest&) override;
};
