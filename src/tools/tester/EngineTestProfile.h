#pragma once
#include <string>
#include <vector>
#include "engine/core/Value.h"
#include "game/data/races/DRace.h"

namespace KovraEngine {

// A group of settings that can be switched off.
struct TestModule {
  bool enabled = true;
};

// The settings of a test race. It is one of the game's races (module Race), or one that is generated from the modules Level, Rivals
// and Civilians. The other modules apply to both, except for the fields below "only for generated races". Disabled modules are
// ignored. Profiles are files in assets/races/; one can be saved in the settings.
struct EngineTestProfile {
  // TrackPiece: trackPieceTemplate, repeated trackPieceCount times. Level: levelTemplate, or if that is empty, a road of pieces.
  ENUM_IN_CLASS(LevelMode, TrackPiece, Level)
  // Roads of pieces. Test: the default piece, repeated; InTurn: the selected pieces in order; Drawn: the selected pieces at random;
  // Ten: ten random compatible pieces.
  ENUM_IN_CLASS(Road, Test, InTurn, Drawn, Ten)
  ENUM_IN_CLASS(EndlessMode, Race, Takedown, Distance)
  // Standard: all rivals are LA_TDBrakmor_Standard; Random: a random type for each; CustomRandom: one of customTypes for each
  ENUM_IN_CLASS(RivalType, Standard, Random, CustomRandom)
  static constexpr const char* DEFAULT_TRACK_PIECE = "trackPiece_LA_RVR_tutorialStraight";
  static constexpr const char* DEFAULT_INTRO = "rolling_frontOnPassThrough";
  static constexpr int DEFAULT_MAX_UPGRADE = 10;

  struct Race : TestModule {
    std::string raceId;  // id of one of the game's races; "": a generated race
  } race;
  struct Level : TestModule {
    // The road
    LevelMode mode = LevelMode::Level;
    std::string trackPieceTemplate;  // for TrackPiece: id of the piece; "": DEFAULT_TRACK_PIECE
    int trackPieceCount = 10;
    std::string levelTemplate;        // for Level: level id; "": a road made of pieces
    Road road = Road::Test;           // only used if levelTemplate is empty
    std::vector<std::string> pieces;  // ids of the selected pieces for InTurn and Drawn
    std::string colorGradeOverride;   // time of day and weather, such as cgScheme_LAOvercast; "": that of the location

    // Letters of the level's event nodes at which the race starts, has its story events, and ends
    std::vector<NODE_ID> spawnIds{NODE_ID::A};
    std::vector<NODE_ID> storyIds{NODE_ID::A};
    std::vector<NODE_ID> endIds{NODE_ID::A};

    // The goals. Most are only used by one race mode.
    DRace::eRaceMode raceMode = DRace::eRaceMode::RaceAI;
    EndlessMode endlessMode = EndlessMode::Race;
    std::string takedownOverride;  // resource path of a template with an EndlessTakedownModeOverride
    int destructionTarget = 1000;  // points
    int requiredAirTime = 10;      // s
    int requiredItems = 10;        // items to collect
  } level;
  struct Player : TestModule {
    std::string vehicle;  // the car's id, also with its category before it, such as "Muscle/gtx"; "": a random car
    bool useAI = false;   // the computer drives
    int upgradeLevel = 0;
  } player;
  struct Gameplay : TestModule {
    bool skipIntro = false;
    bool hollywoodEnabled = true;  // slow motion at spectacular moments
    bool autoRestart = true;       // a race that has ended begins again
    bool autoExtend = true;        // a wrecked player continues automatically
    int trackSeed = -1;            // the same seed gives the same road and rivals; -1: none

    // Only for generated races
    float timeLimit = 0;             // s; 0: none
    float checkpointTimeOffset = 0;  // s that each checkpoint gives in addition to its usual time
    std::string introOverride;       // type of the intro; "": DEFAULT_INTRO
  } gameplay;
  struct Rivals : TestModule {
    RivalType type = RivalType::Random;
    std::vector<std::string> customTypes;  // opponent ids from which CustomRandom chooses
    int count = 0;
    int relativePI = 0;  // performance index by which all rivals are stronger than the player; 0: no change
  } rivals;
  struct Civilians : TestModule {
    int maxTraffic = 0;      // cars at the same time
    int spawnFrequency = 0;  // new cars per second
  } civilians;
  struct Cars : TestModule {  // fractions of each value's range, for all cars; 0: the car's own value
    float speedOverride = 0;
    float accelOverride = 0;
    float handlingOverride = 0;
    float boostOverride = 0;
    float armorOverride = 0;
    float hittingPowerOverride = 0;
  } cars;
  struct Difficulty : TestModule {
    int difficultyOverride = -1;          // strength of the rivals, an Opponent_PI_Tier; -1: that of the race
    float missionDifficultyOverride = 0;  // difficulty of a mission's goals, from 0 (easiest) to 1 (hardest)

    // Only for generated races
    int proceduralDifficulty = 0;  // highest difficulty level that an endless track reaches
  } difficulty;
  struct Controls : TestModule {
    float sensitivity = 0;  // 0 to 1; 0: the player's own
  } controls;
  struct Diagnostics : TestModule {
    bool displayRaceRivalDebug = false;  // markers above the cars, see DriftCarDebug
    bool displayFPS = false;
  } diagnostics;
  std::string description;  // for the list of races that developers can start

  // ---- files
  // Loads a file from assets/races/, by its name without ending; missing modules are disabled. Throws std::invalid_argument, with
  // details, if it doesn't exist or contains anything unknown.
  static EngineTestProfile Load(const std::string& name);
  // Returns the profile with this name, or creates one for the game's race with this id, with a suitable car.
  static EngineTestProfile ForRace(const std::string& race);
  static std::vector<std::string> Names();  // of all profile files

  // ---- conversion
  engine::Value ToValue() const;  // enumerations as numbers
  // Replaces the fields that `stored` contains; enumerations by number or name. Returns the paths of unknown fields and of those
  // with an invalid value, such as "level.raceMod".
  std::vector<std::string> Read(const engine::Value& stored);
};

// Queries of a module's values, such as True(profile.player, &EngineTestProfile::Player::useAI). A disabled module has no values:
// comparisons are false, except NotEqual, and the default applies.
struct EngineTestProfileExtensions {
  template <class T> using Same = std::type_identity_t<T>;  // arguments are converted to the field's type
  template <class M, class T> static T ValueOrDefault(const M& m, T M::*field, Same<T> defaultValue) {
    return m.enabled ? m.*field : defaultValue;
  }
  template <class M> static bool HasValue(const M& m, std::string M::*text) { return m.enabled && !(m.*text).empty(); }
  template <class M> static bool True(const M& m, bool M::*flag) { return m.enabled && m.*flag; }
  template <class M, class T> static bool Greater(const M& m, T M::*field, Same<T> value) { return m.enabled && m.*field > value; }

  // ---- not called by the game yet
  template <class M> static bool HasValue(const M& m, int M::*number, int minValue) { return Greater(m, number, minValue); }
  template <class M> static bool False(const M& m, bool M::*flag) { return m.enabled && !(m.*flag); }
  template <class M, class T> static bool Equals(const M& m, T M::*field, Same<T> value) { return m.enabled && m.*field == value; }
  template <class M, class T> static bool NotEqual(const M& m, T M::*field, Same<T> value) { return !Equals(m, field, value); }
  template <class M, class T> static bool Less(const M& m, T M::*field, Same<T> value) { return m.enabled && m.*field < value; }
  template <class M, class T> static bool GreaterEqual(const M& m, T M::*field, Same<T> value) {
    return m.enabled && m.*field >= value;
  }
  template <class M, class T> static bool LessEqual(const M& m, T M::*field, Same<T> value) {
    return m.enabled && m.*field <= value;
  }
};

}  // namespace KovraEngine
