/*
 * Implements the checks and small helpers that call handlers share. Required parameters all pass
 * through one template, which throws a Refusal, so handlers can use the results without checking
 * their types.
 */
#include "server/Call.h"
#include "engine/core/Assets.h"

namespace server {

// The result refers into call.parameters, so it is valid only while these stay unchanged.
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

std::string Call::PictureFile(const std::string& name) { return "server/pictures/" + name + ".jpg"; }

std::string Call::Picture(const std::string& name) const {
  // Looks for the asset first, so that the game never gets a URL without a picture behind it.
  return engine::AssetPath(PictureFile(name)).empty() ? "" : address + "pictures/" + name + ".jpg";
}

void Call::RequirePlayer() const {
  if (account.IsNone()) throw Refusal(ErrorCode::ACCOUNT_NOT_LOGGEDIN, "this device has no account yet");
}

// With now = 1000 and a duration of 3600, an end at 9000 becomes 4600, while 3000 stays.
void Call::LimitTimer(Value& timers, const char* key, int64_t duration) const {
  if (timers[key].AsLong() > now + duration) timers.Set(key, now + duration);
}

void Call::AddPicture(Value& event, const std::string& id) const {
  if (const std::string picture = Picture(id); !picture.empty()) event.Set("eventImage", picture);
}

}  // namespace server
