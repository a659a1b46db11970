#include "server/CallGroup.h"
#include <map>
#include <stdexcept>

namespace server {

namespace {
// These lists are static variables in functions, so that they exist when the groups register themselves, before main begins. The
// order of the groups is undefined, so no handler may depend on another group's.
std::vector<CallGroup::Handlers>& AllGroups() {
  static std::vector<CallGroup::Handlers> groups;
  return groups;
}
std::map<std::string, CallGroup::Handler>& HandlersByCall() {
  static std::map<std::string, CallGroup::Handler> handlers;
  return handlers;
}

using Hook = CallGroup::Handler CallGroup::Handlers::*;  // one of the handlers that each group may have, such as initAccount

void RunAll(Hook hook, Call& call) {
  for (auto& group : AllGroups())
    if (const CallGroup::Handler handler = group.*hook) handler(call);
}
}  // namespace

CallGroup::CallGroup(const Handlers& handlers) {
  for (auto& [name, handler] : handlers.calls) {
    const bool isNew = HandlersByCall().emplace(name, handler).second;
    if (!isNew) throw std::logic_error("two groups handle the call " + name);
  }
  AllGroups().push_back(handlers);
}

CallGroup::Handler CallGroup::Find(const std::string& call) {
  const auto found = HandlersByCall().find(call);
  return found == HandlersByCall().end() ? nullptr : found->second;
}

void CallGroup::InitAccount(Call& call) { RunAll(&Handlers::initAccount, call); }
void CallGroup::RespondWithProfile(Call& call) { RunAll(&Handlers::addToProfile, call); }
void CallGroup::RespondWithEvents(Call& call) { RunAll(&Handlers::addToEvents, call); }
void CallGroup::BeforeCall(Call& call) { RunAll(&Handlers::beforeCall, call); }
void CallGroup::OnRaceStart(Call& call) { RunAll(&Handlers::onRaceStart, call); }
void CallGroup::OnRaceEnd(Call& call) { RunAll(&Handlers::onRaceEnd, call); }

void CallGroup::AddToListing(const Value& account, Listing& listing) {
  for (auto& group : AllGroups())
    if (group.addToListing) group.addToListing(account, listing);
}

Listing Listing::Of(const Value& account) {
  Listing listing;
  if (account.IsMap()) CallGroup::AddToListing(account, listing);
  return listing;
}

}  // namespace server
