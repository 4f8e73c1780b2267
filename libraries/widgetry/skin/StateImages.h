// The small pictures with which rows and cells show a state: ticked, folded, downloading.
#pragma once

#include <widgetry/skin/SkinImage.h>

enum class ImageID
{
    kNothing, kListFolderImage, kCheckBoxImage, kExclaimationImage, kResumeImage, kPauseImage, kDownloadImage, kDownloadingImage,
    kDownloadedImage, kUploadImage, kUploadingImage, kUploadedImage, kTickImage, kInfoImage, kPanelImage, kTreeImage
};

struct StateImages
{
    SkinImage on, off;      // a ticked box, an open panel, a folded branch; and the opposite
};

StateImages GetImageOnID (ImageID);
StateImages GetMouseOverImageOnID (ImageID);
