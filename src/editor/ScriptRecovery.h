#pragma once

class IAppFrame;

namespace AutoRecovery {

/// Offers every script that was never saved, each in an editor of its own.
void CheckUntitledRecovery(IAppFrame& frame);

} // namespace AutoRecovery
