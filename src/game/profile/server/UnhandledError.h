#pragma once
#include <string>
#include "engine/core/Callback.h"

class DMessageData;
class DServerCall;

// Tells the player that something failed that should not have. Whoever wants to can have the log keep a report: who, what, and on
// which device. The callback comes when the message is closed; where another was open already, that one stands for it.
void ShowUnhandledError(const DServerCall* call, int error, const DMessageData* altMessage, engine::Callback<> callback);
void ShowUnhandledError(const std::string& message, int error, const DMessageData* altMessage, engine::Callback<> callback);
