#include "server/Call.h"

// The calls that ask for all events together; each kind stands in a file of its own.
namespace server {
namespace {

void GetCommunity(Call& call) { call.answer.Set("communityTotal", Value::Map{}); }    // none forms on a server of one's own

const Family events({.calls = {{"eventGetAllData", Family::AnswerEvents}, {"eventGetCommunity", GetCommunity}}, .events = GetCommunity});

}  // namespace
}  // namespace server
