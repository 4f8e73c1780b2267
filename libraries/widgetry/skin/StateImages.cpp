/*
 * Maps an ImageID to a pair of skin pictures for two states of an item. GetMouseOverImageOnID
 * replaces the pair for one id and passes all others to GetImageOnID, so a new id needs an entry
 * only there unless it changes under the mouse.
 */
#include <widgetry/skin/StateImages.h>

StateImages GetImageOnID (ImageID id)
{
    // For ids whose picture is the same in both states.
    const auto same = [] (SkinImage image) { return StateImages { image, image }; };

    switch (id)
    {
        case ImageID::kNothing:              return same ("pie_tran.png"_skin);
        case ImageID::kListFolderImage:      return { "mylist_folder_nor.png"_skin, "mylist_folder_over.png"_skin };
        // The checked picture comes first here, whereas the folder above has its normal one first,
        // so what the order means depends on the id.
        case ImageID::kCheckBoxImage:        return { "radio_Check.png"_skin, "radio_Normal.png"_skin };
        case ImageID::kExclaimationImage:    return same ("jm_error.png"_skin);
        case ImageID::kResumeImage:          return same ("resume_on.png"_skin);
        case ImageID::kPauseImage:           return same ("pause_on.png"_skin);
        case ImageID::kDownloadImage:        return same ("Download.png"_skin);
        case ImageID::kDownloadingImage:     return same ("Downloading.png"_skin);
        case ImageID::kDownloadedImage:      return same ("Downloaded.png"_skin);
        case ImageID::kUploadImage:          return same ("Upload.png"_skin);
        case ImageID::kUploadingImage:       return same ("Uploading.png"_skin);
        case ImageID::kUploadedImage:        return same ("Uploaded.png"_skin);
        case ImageID::kTickImage:            return same ("color_tick_deselect.png"_skin);
        case ImageID::kInfoImage:            return same ("info_icon.png"_skin);
        case ImageID::kPanelImage:           return { "Panel_Open.png"_skin, "Panel_Close.png"_skin };
        case ImageID::kTreeImage:            return { "tree_plus.png"_skin, "tree_minus.png"_skin };
    }

    // A value that no case covers gets the same picture as kNothing, so callers always receive a
    // filled pair.
    return same ("pie_tran.png"_skin);
}

StateImages GetMouseOverImageOnID (ImageID id)
{
    if (id == ImageID::kExclaimationImage)
        return { "jm_error_over.png"_skin, "jm_error_over.png"_skin };

    return GetImageOnID (id);
}
