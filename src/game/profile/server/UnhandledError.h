#pragma once
#include <string>
#include "engine/core/Callback.h"

class DMessageData;
class DServerCall;

// Informs the player of an unexpected error. The player can choose to write a report to the log, with the user, the error and the
// device. Calls back when the message is closed; if another message is already open, when that one is closed. The first function
// ignores calls refused because the same call is still running, and declined exchanges of gold: it then never calls back.
void ShowUnhandledError(const DServerCall* call, int error, const DMessageData* altMessage, engine::Callback<> callback);
void ShowUnhandledError(const std::string& message, int error, const DMessageData* altMessage, engine::Callback<> callback);
