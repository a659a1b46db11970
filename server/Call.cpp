#include "server/Call.h"
#include "engine/core/Assets.h"

namespace server {

template <class T> static const Value& Require(const Call& call, std::string_view key, T holds, const char* kind) {
  const Value& value = call.sent[key];
  if (!holds(value))
    throw Refusal(ErrorCode::SERVER_CALL_MISSING_KEY, call.name + " needs " + kind + " \"" + std::string(key) + "\"");
  return value;
}
const std::string& Call::Text(std::string_view key) const {
  return Require(*this, key, std::mem_fn(&Value::IsText), "a text").AsText();
}
int64_t Call::Number(std::string_view key) const { return Require(*this, key, std::mem_fn(&Value::IsNumber), "a number").AsLong(); }
const Value& Call::Map(std::string_view key) const { return Require(*this, key, std::mem_fn(&Value::IsMap), "an object"); }

std::string PictureFile(const std::string& name) { return "server/pictures/" + name + ".jpg"; }
std::string Call::Picture(const std::string& name) const {
  return engine::AssetPath(PictureFile(name)).empty() ? "" : address + "pictures/" + name + ".jpg";
}

namespace {
struct Families {
  std::map<std::string, Family::Handler> calls;
  std::vector<Family::Parts> all;
};
Families& Registry() {
  static Families known;
  return known;
}
void Each(Family::Handler Family::Parts::*does, Call& call) {
  for (auto& family : Registry().all)
    if (family.*does) (family.*does)(call);
}
}  // namespace

Family::Family(const Parts& parts) {
  for (auto& [name, does] : parts.calls) {
    if (!Registry().calls.emplace(name, does).second) throw std::logic_error("two families answer " + name);
  }
  Registry().all.push_back(parts);
}

Family::Handler Family::Find(const std::string& call) {
  const auto found = Registry().calls.find(call);
  return found == Registry().calls.end() ? nullptr : found->second;
}
void Family::BeginAccount(Call& call) { Each(&Parts::begin, call); }
void Family::AnswerProfile(Call& call) { Each(&Parts::profile, call); }
void Family::AnswerEvents(Call& call) { Each(&Parts::events, call); }
void Family::Before(Call& call) { Each(&Parts::before, call); }
void Family::RaceStarts(Call& call) { Each(&Parts::raceStarts, call); }
void Family::RaceEnds(Call& call) { Each(&Parts::raceEnds, call); }
void Family::List(const Value& account, Listing& listing) {
  for (auto& family : Registry().all)
    if (family.lists) family.lists(account, listing);
}

Listing Listing::Of(const Value& account) {
  Listing listing;
  if (account.IsMap()) Family::List(account, listing);
  return listing;
}

}  // namespace server
