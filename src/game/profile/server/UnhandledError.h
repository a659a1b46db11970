#pragma once
#include <string>
#include "engine/core/Callback.h"
#include "engine/core/Pointers.h"

class DMessageData;
class DServerCall;

struct UnhandledErrorOptions {
  engine::Row<DMessageData> altMessage;  // null for the usual message. A third button writes a report of the error to the log
  engine::Callback<> callback;           // runs when the message, or another one that was already open, is closed
};

// These functions show the player a message about an unexpected error, unless another message is open. error: an ErrorCode

// For errors of a server call, which may be null if the call couldn't start. HTTP errors and ended daily events have their own
// messages, which replace altMessage. Calls refused because the same call is still running, and declined exchanges of gold, aren't
// errors for the player: they show no message, and the callback never runs.
void ShowUnhandledError(const DServerCall* call, int error, UnhandledErrorOptions options = {});
// For other errors. message: text for the log and the report.
void ShowUnhandledError(const std::string& message, int error, UnhandledErrorOptions options = {});
