#include "server/Call.h"

// The call that asks for all events together; each kind stands in a file of its own.
namespace server {

static const Family events({.calls = {{"eventGetAllData", Family::AnswerEvents}}});

}  // namespace server
