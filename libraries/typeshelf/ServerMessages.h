// The texts that several parts of this library show.
#pragma once

#include <linkpipe/queue/QueueProtocol.h>
#include <widgetry/dialogs/DialogTitles.h>

inline constexpr const char* ErrorMessageTitle     = TzDialogNotification;
inline constexpr const char* NetworkProblemMessage = DMMessage::InternetConnectionIssue;
inline constexpr const char* ServerProblem         = "There was a problem retrieving data from the Tessary server. Please try again later.";
