#include "server/Call.h"
#include "engine/core/Assets.h"

namespace server {

template <class Predicate>
static const Value& Require(const Call& call, std::string_view key, Predicate isValid, const char* type) {
  const Value& value = call.parameters[key];
  if (!isValid(value))
    throw Refusal(ErrorCode::SERVER_CALL_MISSING_KEY, call.name + " needs " + type + " \"" + std::string(key) + "\"");
  return value;
}

const std::string& Call::Text(std::string_view key) const {
  return Require(*this, key, std::mem_fn(&Value::IsText), "a string").AsText();
}
int64_t Call::Number(std::string_view key) const { return Require(*this, key, std::mem_fn(&Value::IsNumber), "a number").AsLong(); }
const Value& Call::Map(std::string_view key) const { return Require(*this, key, std::mem_fn(&Value::IsMap), "an object"); }

std::string Printable(std::string text) {
  constexpr size_t maxLength = 200;
  text.resize(std::min(text.size(), maxLength));
  for (char& c : text)
    if (c < ' ' || c > '~') c = '?';
  return text;
}

uint32_t HashOf(std::string_view text, uint32_t seed) {
  uint32_t hash = seed;
  for (const char c : text) hash = hash * 31 + uint8_t(c);
  return hash;
}

std::string PictureFile(const std::string& name) { return "server/pictures/" + name + ".jpg"; }

std::string Call::Picture(const std::string& name) const {
  return engine::AssetPath(PictureFile(name)).empty() ? "" : address + "pictures/" + name + ".jpg";
}

void Call::AddPicture(Value& event, const std::string& id) const {
  if (const std::string picture = Picture(id); !picture.empty()) event.Set("eventImage", picture);
}

// ---- groups

namespace {
struct Groups {
  std::map<std::string, CallGroup::Handler> calls;
  std::vector<CallGroup::Handlers> handlers;
};

Groups& AllGroups() {
  static Groups groups;
  return groups;
}

void RunAll(CallGroup::Handler CallGroup::Handlers::*handler, Call& call) {
  for (auto& group : AllGroups().handlers)
    if (group.*handler) (group.*handler)(call);
}
}  // namespace

CallGroup::CallGroup(const Handlers& handlers) {
  for (auto& [name, handler] : handlers.calls) {
    if (!AllGroups().calls.emplace(name, handler).second) throw std::logic_error("two groups handle the call " + name);
  }
  AllGroups().handlers.push_back(handlers);
}

CallGroup::Handler CallGroup::Find(const std::string& call) {
  const auto found = AllGroups().calls.find(call);
  return found == AllGroups().calls.end() ? nullptr : found->second;
}

void CallGroup::InitAccount(Call& call) { RunAll(&Handlers::initAccount, call); }
void CallGroup::RespondWithProfile(Call& call) { RunAll(&Handlers::addToProfile, call); }
void CallGroup::RespondWithEvents(Call& call) { RunAll(&Handlers::addToEvents, call); }
void CallGroup::BeforeCall(Call& call) { RunAll(&Handlers::beforeCall, call); }
void CallGroup::OnRaceStart(Call& call) { RunAll(&Handlers::onRaceStart, call); }
void CallGroup::OnRaceEnd(Call& call) { RunAll(&Handlers::onRaceEnd, call); }
void CallGroup::AddToListing(const Value& account, Listing& listing) {
  for (auto& group : AllGroups().handlers)
    if (group.addToListing) group.addToListing(account, listing);
}

Listing Listing::Of(const Value& account) {
  Listing listing;
  if (account.IsMap()) CallGroup::AddToListing(account, listing);
  return listing;
}

}  // namespace server
