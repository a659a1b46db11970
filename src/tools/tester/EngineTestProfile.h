#pragma once
#include "engine/core/Value.h"
#include "game/data/races/DRace.h"

namespace KovraEngine {

struct TestModule {
  bool enabled = true;
};

// What a test race is like: a module for each side of it, whose values go before the race's own. A module that is switched
// off counts as absent. Profiles are files in assets/races/, and one is kept in the stored settings.
struct EngineTestProfile {
  ENUM_IN_CLASS(LevelMode, TrackPiece, Level)
  ENUM_IN_CLASS(Road, Test, InTurn, Drawn, Ten)  // of no level: a plain one; its pieces in turn, or at random; ten that fit
  ENUM_IN_CLASS(EndlessMode, Race, Takedown, Distance)
  ENUM_IN_CLASS(RivalType, Standard, Random, CustomRandom)
  static constexpr const char* DEFAULT_TRACK_PIECE = "trackPiece_LA_RVR_tutorialStraight";
  static constexpr const char* DEFAULT_INTRO = "rolling_frontOnPassThrough";
  static constexpr int DEFAULT_MAX_UPGRADE = 10;

  struct Race : TestModule {
    std::string raceId;  // a race of the game's own, in place of level, rivals and civilians
  } race;
  struct Level : TestModule {
    LevelMode mode = LevelMode::Level;
    DRace::eRaceMode raceMode = DRace::eRaceMode::RaceAI;
    EndlessMode endlessMode = EndlessMode::Race;
    std::string takedownOverride;  // resource path of a template with an EndlessTakedownModeOverride
    std::string levelTemplate;     // level id; empty: a road of its own
    Road road = Road::Test;
    std::vector<std::string> pieces;  // ids of track pieces, for that road
    std::string colorGradeOverride;   // hour and weather, cgScheme_LAOvercast; empty: the place's own
    std::string trackPieceTemplate;   // id of a track piece that is laid trackPieceCount times
    int trackPieceCount = 10;
    int destructionTarget = 1000, requiredAirTime = 10 /* s */, requiredItems = 10;
    std::vector<NODE_ID> spawnIds{NODE_ID::A}, storyIds{NODE_ID::A}, endIds{NODE_ID::A};
  } level;
  struct Player : TestModule {
    std::string vehicle;  // "Muscle/gtx", or the car's id alone; empty: any car
    bool useAI = false;   // the computer drives
    int upgradeLevel = 0;
  } player;
  struct Gameplay : TestModule {
    float timeLimit = 0, checkpointTimeOffset = 0;  // s; 0: no limit
    bool skipIntro = false;
    std::string introOverride;
    bool hollywoodEnabled = true;  // slow motion for great moments
    bool autoRestart = true, autoExtend = true;
    int trackSeed = -1;  // -1: none
  } gameplay;
  struct Rivals : TestModule {
    RivalType type = RivalType::Random;
    std::vector<std::string> customTypes;  // opponent ids that CustomRandom draws from
    int count = 0;
    int relativePI = 0;  // above 0: what all rivals are better by
  } rivals;
  struct Civilians : TestModule {
    int maxTraffic = 0, spawnFrequency = 0;  // cars at a time; cars a second
  } civilians;
  struct Cars : TestModule {  // shares of the range, for all cars; 0: their own
    float speedOverride = 0, accelOverride = 0, handlingOverride = 0, boostOverride = 0, armorOverride = 0,
          hittingPowerOverride = 0;
  } cars;
  struct Difficulty : TestModule {
    int difficultyOverride = -1;          // of the rivals: an Opponent_PI_Tier; -1: as strong as the race has them
    float missionDifficultyOverride = 0;  // 0 to 1
    int proceduralDifficulty = 0;
  } difficulty;
  struct Controls : TestModule {
    float sensitivity = 0;  // 0 to 1; 0: the player's own
  } controls;
  struct Diagnostics : TestModule {
    bool displayRaceRivalDebug = false, displayFPS = false;
  } diagnostics;
  std::string description;

  // A file of assets/races/, by its name without ending; modules that it leaves out are off. There is none, it can't be read,
  // or says what no field takes: a std::invalid_argument that tells which.
  static EngineTestProfile Load(const std::string& name);
  static EngineTestProfile Of(const std::string& race);  // the same, or a race of the game's own by its id, in a car fit for it
  static std::vector<std::string> Names();

  engine::Value ToValue() const;  // enumerations as numbers
  // Takes what is there and keeps the rest; enumerations by number or name. Gives what it doesn't know: "level.raceMod".
  std::vector<std::string> Read(const engine::Value& stored);
};

// How a profile is asked. A module that is off has no values: it equals nothing, and gives the default.
struct EngineTestProfileExtensions {
  template <class T> using Value = std::type_identity_t<T>;
  template <class M, class T> static T ValueOrDefault(const M& m, T M::*field, Value<T> otherwise) {
    return m.enabled ? m.*field : otherwise;
  }
  template <class M> static bool HasValue(const M& m, std::string M::*text) { return m.enabled && !(m.*text).empty(); }
  template <class M> static bool HasValue(const M& m, int M::*number, int minValue) { return Greater(m, number, minValue); }
  template <class M> static bool True(const M& m, bool M::*flag) { return Equals(m, flag, true); }
  template <class M> static bool False(const M& m, bool M::*flag) { return Equals(m, flag, false); }
  template <class M, class T> static bool Equals(const M& m, T M::*field, Value<T> value) { return m.enabled && m.*field == value; }
  template <class M, class T> static bool NotEqual(const M& m, T M::*field, Value<T> value) { return !Equals(m, field, value); }
  template <class M, class T> static bool Greater(const M& m, T M::*field, Value<T> value) { return m.enabled && m.*field > value; }
  template <class M, class T> static bool GreaterEqual(const M& m, T M::*field, Value<T> value) {
    return m.enabled && m.*field >= value;
  }
  template <class M, class T> static bool LessEqual(const M& m, T M::*field, Value<T> value) {
    return m.enabled && m.*field <= value;
  }
  template <class M, class T> static bool Less(const M& m, T M::*field, Value<T> value) { return m.enabled && m.*field < value; }
};

}  // namespace KovraEngine
