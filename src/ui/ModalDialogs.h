#pragma once

/// Whether the program waits for the answer to a dialog. Questions that come by themselves must wait as well.
bool IsModalDialogOpen();
