#include "server/CallGroup.h"

// The call for all events at once. Each kind of event adds its part in its own file, with addToEvents.
namespace server {

static const CallGroup events({.calls = {{"eventGetAllData", CallGroup::RespondWithEvents}}});

}  // namespace server
