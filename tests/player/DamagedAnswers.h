#pragma once
#include <cstdint>
#include <mutex>
#include <random>
#include <string>
#include "engine/core/Value.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/WireFormat.h"

// Damages a server's answers in the ways that a game has to survive. WireFormat.h explains what they contain.
class DamagedAnswers {
 public:
  struct Answer {
    int status = 200;  // HTTP status
    std::string body;
  };

  explicit DamagedAnswers(uint32_t seed) : random(seed) {}

  // Returns a damaged version of an answer. session: the session of the call. Can be called by several threads at once.
  Answer Damage(const std::string& body, const std::string& session) {
    const std::lock_guard lock(mutex);
    switch (random() % 10) {
      case 0: return {.status = 500};                                         // the server has failed
      case 1: return {.body = ""};                                            // the connection has broken
      case 2: return {.body = "<html>Please log in to this network</html>"};  // a hotel's network has answered
      case 3: return {.body = "{}"};                                          // without content
      case 4: return {.body = "[]"};                                          // not an object
      case 5: return {.body = R"({"p":"AAAA"})"};                             // content that can't be decrypted
      case 6: return {.body = RandomError()};
      default: return {.body = DamageContent(body, session)};
    }
  }

 private:
  using Value = engine::Value;

  // Returns an error after which the game must continue. Errors that end the session permanently, such as
  // SERVER_APP_NEEDS_UPDATING, are left out.
  std::string RandomError() {
    using enum ErrorCode::EnumeratedErrorCode;
    constexpr ErrorCode::EnumeratedErrorCode errors[] = {UNKNOWN_ERROR, DATABASE_UPDATING, UNHANDLED_ERROR_EIGHT,
        UNHANDLED_ERROR_ELEVEN, SERVER_MAINTENANCE, ACCOUNT_NOT_LOGGEDIN, SERVER_REQUIRES_INIT, MISSION_SKIP_OUT_OF_SYNC,
        MISSION_ALREADY_CLAIMED, TOO_MANY_SERVER_CALLS, INVENTORY_VALUE_BELOW_ZERO, INVENTORY_VALUE_ABOVE_MAX, CAR_ALREADY_OWNED,
        CAR_UPGRADE_ALREADY_AT_LEVEL, VERSUS_NOT_IN_LEAGUE, RACE_NOT_ACTIVE, SESSION_INACTIVE, SLOT_CASES_ALL_SLOTS_FULL,
        SLOT_CASES_SLOT_ALREADY_ACTIVE, PENDING_CASE_INVALID, SLOT_CASE_WRONG_CASE_IN_SLOT, PENDING_CASE_ID_INVALID,
        SLOT_CASE_ID_INVALID, CAR_DAMAGE_TOO_HIGH, SLOT_CASE_ALREADY_OPENED, CHAIN_EVENT_ENDED};
    const int error = int(errors[random() % std::size(errors)]);
    return engine::WriteJson(Value::Map{{"error", error}, {"message", "nonsense"}});
  }

  // Decrypts the content, damages it, and encrypts it again.
  std::string DamageContent(const std::string& body, const std::string& session) {
    Value answer = engine::ReadJson(body);
    if (!answer.Has("p")) return body;
    const std::string newSession = answer["s"]["s"].AsText();  // an answer that starts a session is already encrypted with its id
    const std::string& key = newSession.empty() ? session : newSession;
    const Value content = WireFormat::Open(answer["p"].AsText(), key);
    answer.Set("p", WireFormat::Seal(DamageMembers(content), key));
    return engine::WriteJson(answer);
  }

  // Removes or replaces about half of the members.
  Value DamageMembers(const Value& content) {
    Value::Map damaged;
    for (auto& [key, value] : content.AsMap()) {
      switch (random() % 8) {
        case 0: break;  // missing
        case 1: damaged[key] = "nonsense"; break;
        case 2: damaged[key] = -7; break;
        case 3: damaged[key] = Value(); break;
        case 4: damaged[key] = Value::List{Value()}; break;
        default: damaged[key] = value; break;
      }
    }
    return damaged;
  }

  std::mutex mutex;  // guards `random`
  std::mt19937 random;
};
