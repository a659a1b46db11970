#pragma once
#include <cstdint>
#include <random>
#include <string>
#include "engine/core/Value.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/WireFormat.h"

// Damages answers of a server in ten ways with which a game may have to deal. An answer contains its content, encrypted, as "p" and
// a new session as "s"; WireFormat.h explains the format.
class DamagedAnswers {
 public:
  explicit DamagedAnswers(uint32_t seed) : random(seed) {}

  // Returns a damaged version of the server's answer to a call of this session, and may change the HTTP status.
  std::string Damage(const std::string& answer, const std::string& requestSession, int& status) {
    switch (random() % 10) {
      case 0: status = 500; return "";                              // the server has failed
      case 1: return "";                                            // the connection has broken
      case 2: return "<html>Please log in to this network</html>";  // a hotel's network has answered
      case 3: return "{}";                                          // without content
      case 4: return "[]";                                          // not an object
      case 5: return R"({"p":"AAAA"})";                             // content that can't be decrypted
      case 6: return RandomError();
      default: return DamageContent(answer, requestSession);
    }
  }

 private:
  using Value = engine::Value;

  std::string RandomError() {
    // Errors after which the game must continue. Errors that end the session permanently, such as SERVER_APP_NEEDS_UPDATING, are
    // left out.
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

  std::string DamageContent(const std::string& answer, const std::string& requestSession) {
    Value reply = engine::ReadJson(answer);
    if (!reply.Has("p")) return answer;
    const std::string newSession = reply["s"]["s"].AsText();  // the id of the new session, if the answer starts one
    std::string session = newSession;
    if (session.empty() && requestSession != WireFormat::noSession) session = requestSession;
    const Value content = WireFormat::Open(reply["p"].AsText(), session);
    reply.Set("p", WireFormat::Seal(DamageMembers(content), session));
    return engine::WriteJson(reply);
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

  std::mt19937 random;
};
