#include "server/CallGroup.h"

// The call for all events at once. Each kind of event has its own file.
namespace server {

static const CallGroup events({.calls = {{"eventGetAllData", CallGroup::RespondWithEvents}}});

}  // namespace server
