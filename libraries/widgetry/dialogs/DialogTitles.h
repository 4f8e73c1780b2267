// The titles that dialogs have. Most bring a picture with them.
#pragma once

// Keeps the captions of dialogs in one place, so that code which opens one names a constant, as
// FolderField does with TzDialogNotification for its message. They are inline, so every source
// file that includes them shares the same pointers, and plain literals, so they need no set-up at
// start.
inline constexpr const char* TzDialogNotification = "Korvane 3 - Notification";
inline constexpr const char* FormNotification     = "Notification";    // of what a form still lacks
inline constexpr const char* TzDialogConfirmation = "Korvane 3 - Confirmation";
inline constexpr const char* TzDialogError        = "Korvane 3 - Error";
inline constexpr const char* TzDialogInstall      = "Korvane 3 - Install";
inline constexpr const char* TzDialogInstallDisc  = "Korvane 3 - Install Disc";
inline constexpr const char* TzDialogUninstall    = "Korvane 3 - Uninstall";
inline constexpr const char* TzDialogRender       = "Korvane 3 - Render";
inline constexpr const char* TzDialogSkin         = "Korvane 3 - Skin Selector";
inline constexpr const char* ProgressWindow       = "Korvane 3 - Progress";
inline constexpr const char* InfoDialog           = "Korvane 3 - Info";
inline constexpr const char* SavePreset           = "Korvane 3 - Save Preset";
