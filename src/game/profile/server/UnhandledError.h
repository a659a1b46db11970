#pragma once
#include <string>
#include "engine/core/Callback.h"
#include "engine/core/Pointers.h"

class DMessageData;
class DServerCall;

struct UnhandledErrorOptions {
  engine::Row<DMessageData> altMessage;  // null for the usual message; its third button, if any, writes a report to the log
  engine::Callback<> callback;           // runs when the message is closed, or the earlier message that prevented it
};

// Shows the player a message about an unexpected error, unless another message is open.
//   call    the call that has failed; null if it couldn't start
//   error   an ErrorCode
// HTTP errors and ended daily events have their own messages, which replace altMessage. Calls refused because the same call is
// still running, and declined exchanges of gold, aren't errors for the player: they show no message, and the callback never runs.
void ShowUnhandledError(const DServerCall* call, int error, UnhandledErrorOptions options = {});
// The same for errors that don't result from a call. message: text for the log and the report.
void ShowUnhandledError(const std::string& message, int error, UnhandledErrorOptions options = {});
