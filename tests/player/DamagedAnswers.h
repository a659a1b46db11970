#pragma once
#include <cstdint>
#include <random>
#include <string>
#include "engine/core/Value.h"
#include "game/profile/server/WireFormat.h"

// Damages answers of a server in all ways that a game may have to deal with.
class DamagedAnswers {
 public:
  explicit DamagedAnswers(uint32_t seed) : random(seed) {}

  // answer: the correct one, for a call of this session. Sets the HTTP status.
  std::string Damage(const std::string& answer, const std::string& requestSession, int& status) {
    using engine::Value;
    switch (random() % 10) {
      case 0: status = 500; return "";
      case 1: return "";
      case 2: return "<html>Please log in to this network</html>";
      case 3: return "{}";
      case 4: return "[]";
      case 5: return R"({"p":"AAAA"})";
      case 6: {
        constexpr int codes[] = {0, 3, 8, 11, 13, 20, 20, 32, 58, 65, 174, 302, 303, 611, 676, 811, 872, 2072, 2072, 2182, 2193,
            2210, 3006, 3043, 3053, 3169, 4033, 11006};
        return engine::WriteJson(Value::Map{{"error", codes[random() % std::size(codes)]}, {"message", "nonsense"}});
      }
      default: break;
    }
    const Value original = engine::ReadJson(answer);
    if (!original.Has("p")) return answer;
    std::string session = original["s"]["s"].AsText();  // a new one, if the answer contains it
    if (session.empty() && requestSession != WireFormat::noSession) session = requestSession;
    const Value payload = WireFormat::Open(original["p"].AsText(), session);
    Value::Map damaged;
    for (auto& [key, value] : payload.AsMap()) {
      switch (random() % 8) {
        case 0: break;  // missing
        case 1: damaged[key] = "nonsense"; break;
        case 2: damaged[key] = -7; break;
        case 3: damaged[key] = Value(); break;
        case 4: damaged[key] = Value::List{Value()}; break;
        default: damaged[key] = value; break;
      }
    }
    Value reply = original;
    reply.Set("p", WireFormat::Seal(damaged, session));
    return engine::WriteJson(reply);
  }

 private:
  std::mt19937 random;
};
