// An earlier version could not remove a file that it had in use, and left its path in a log. By now anything may lie there, and the home
// may have come from elsewhere. So only what is in the program's own folder goes, and the user can take it back.
#pragma once

void removeFileLeftToDelete();
