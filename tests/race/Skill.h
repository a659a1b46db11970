#pragma once
#include <map>
#include <string>

// The abilities of a simulated player.
struct Skill {
  float reactionTime = .2f;      // s
  float steeringError = .03f;    // maximum in radians; an error lasts about a second
  bool avoidsDangers = false;    // target rings on the road, rocks, traffic and barriers
  bool ramsTargets = false;      // also saves boost for targets and for the finish
  bool keepsDrifting = false;    // steers further into bends than necessary, so that the car keeps drifting
  bool avoidsScratches = false;  // looks far ahead, keeps to a free lane, and brakes if there is none
  bool boosts = true;            // with keys; other types of steering never boost
};

constexpr Skill practised{.avoidsDangers = true, .ramsTargets = true};
constexpr Skill drifting{.avoidsDangers = true, .ramsTargets = true, .keepsDrifting = true};
constexpr Skill careful{.reactionTime = .25f, .steeringError = .01f, .avoidsScratches = true};
constexpr Skill clumsy{.reactionTime = .35f, .steeringError = .12f};
constexpr Skill unboosted{.avoidsDangers = true, .ramsTargets = true, .boosts = false};
constexpr Skill nobody{.reactionTime = 1000};  // longer than any race, so this player never acts

inline Skill SkillNamed(const std::string& name) {
  static const std::map<std::string, Skill> skills{
      {"practised", practised},
      {"drifting", drifting},
      {"careful", careful},
      {"clumsy", clumsy},
      {"unboosted", unboosted},
      {"nobody", nobody},
  };
  return skills.at(name);
}
