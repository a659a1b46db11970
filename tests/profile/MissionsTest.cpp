#include "engine/interface/Template.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/missions/DAdaptiveMissionReward.h"
#include "game/data/missions/DMissionArc.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/missions/BossMissions.h"
#include "game/data/sheets/missions/MissionArcs.h"
#include "game/data/sheets/missions/RandomMissions.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/race/session/LevelGoalCheck.h"
#include "tests/profile/Player.h"
#include "toolkit/framework/UIScreenManager.h"

using engine::ReadJson;

namespace {
struct Missions : Player {
  const Row<DMissionArc> story = Data_Missions::MissionArcs().Campaign();
  static UserMissionsData& missions() { return user().MissionsData(); }

  Missions() {
    Start(existingPlayer);
    const auto races = engine::MakeShared<VersusInfo>(Data_Gameplay::Versus().Versus_4p());
    races->ParseServerData(Value::Map{{"league", "Versus_4p_League01"}, {"score", 400}});
    user().ProgressData().AddEventInfo(races);
  }
  enum class NewMissions { None, AreDue };
  // Returns the server's answer with these missions. more: further JSON fields.
  static std::string News(const std::string& slots, NewMissions newMissions = NewMissions::None, const std::string& more = "") {
    return R"({"missionsMeta": {"missionsTimers": {"missionsRefresh": {"value": )" +
        std::to_string(newMissions == NewMissions::AreDue) + R"(, "next": 0}}, "missions": {)" + slots + "}" + more + "}}";
  }
  // Has the game fetch its missions, and the server send this answer.
  void ReceiveMissions(const std::string& news) {
    Answer("missionsGet", news.c_str());
    AwaitAnswer([](auto callback) { missions().UpdateMissions(callback, {.forceRefresh = true}); });
    Answer("missionsGet", "{}");
    server.Calls();
  }
  // Returns a mission as the server sends it: its slots count from 1, those of the game from 0. The first one belongs to the story.
  static std::string MissionJson(int slot, const std::string& id, const std::string& more = "") {
    return "\"" + std::to_string(slot) + R"(": {"missionID": ")" + id + R"(", "required": 1)" + more + "}";
  }
};
}  // namespace

TEST_F(Missions, EmptySlotsAreFilledOnce) {
  EXPECT_EQ(AwaitAnswer([](auto callback) { missions().UpdateMissions(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Calls().find("missions"), std::string::npos) << "no new missions are due";

  // A claimed mission frees its slot, too.
  Answer("missionsGet", News(MissionJson(2, "SpecialOps_04", R"(, "status": "claimed")"), NewMissions::AreDue).c_str());
  Answer("missionsAdd", News(MissionJson(1, "SpecialOps_01") + "," + MissionJson(2, "SpecialOps_05")).c_str());
  EXPECT_EQ(AwaitAnswer([](auto callback) { missions().UpdateMissions(callback, {.forceRefresh = true}); }), ErrorCode::SUCCESS);
  const Value sent = Sent("missionsAdd")["missions"];
  ASSERT_EQ(sent.Count(), 5u);
  std::set<std::string> different;
  for (auto& [slot, mission] : sent.AsMap()) different.insert(mission["missionID"].AsText());
  EXPECT_EQ(different.size(), 5u);
  EXPECT_EQ(sent["1"]["missionID"].AsText(), story->chapters[0]->storyMissions[0]->id);
  EXPECT_EQ(DMission::GetMission(sent["3"]["missionID"].AsText())->gameMode, "Versus_4p");
  EXPECT_EQ(missions().ActiveMissions(), 2);
  EXPECT_TRUE(missions().AreAnyMissionsUnseen());

  missions().LoadLocalCache();  // after a restart
  ReceiveMissions(News(""));
  for (int i = 0; i < 300; ++i) {
    const std::string next = missions().GenerateNewMission(3, {})->Mission()->id;
    EXPECT_NE(next, "SpecialOps_01") << "recent missions come back too soon";
    EXPECT_NE(next, "SpecialOps_05") << "recent missions come back too soon";
  }
}

// The home screen requests the missions, and the player opens the board before the answer arrives.
TEST_F(Missions, AnUpdateDuringAnotherWaitsForIt) {
  Answer("missionsGet", News("", NewMissions::AreDue).c_str());
  Answer("missionsAdd", News(MissionJson(1, "SpecialOps_01")).c_str());
  const int error = AwaitAnswer([](auto callback) {
    missions().UpdateMissions({}, {.forceRefresh = true});
    missions().UpdateMissions(callback);
  });
  EXPECT_EQ(error, ErrorCode::SUCCESS) << error;
  EXPECT_EQ(missions().ActiveMissions(), 1) << error;
}

// The server refuses new missions, for example, if the game has missed its first answer and sends them again.
TEST_F(Missions, RefusedNewMissionsAreNotSentAgain) {
  for (const int error : {ErrorCode::MISSION_ALREADY_SET, ErrorCode::MISSION_TIMER_NOT_READY}) {
    missions().DeleteLocalCache();
    ReceiveMissions(News("", NewMissions::AreDue));
    Refuse("missionsAdd", error);
    Answer("missionsGet", News(MissionJson(1, "SpecialOps_01")).c_str());
    EXPECT_EQ(AwaitAnswer([](auto callback) { missions().UpdateMissions(callback); }), error);
    EXPECT_EQ(missions().ActiveMissions(), 1) << "the game hasn't loaded the missions that the server has";
    EXPECT_EQ(AwaitAnswer([](auto callback) { missions().UpdateMissions(callback); }), ErrorCode::SUCCESS);
    Allow("missionsAdd");
  }
}

TEST_F(Missions, ClaimingAMissionAdvancesTheStory) {
  const auto& chapter = *story->chapters[0];
  const int last = int(chapter.storyMissions.size()) - 1;
  const auto arcProgress = [&](int progress) {
    return R"(, "missionsArcs": {"Campaign": {"chapter": 1, "fillers": 0, "progress": )" + std::to_string(progress + 1) + "}}";
  };
  const struct {
    int progress;
    const char* sent;
  } cases[] = {{0, R"({"progress": 2})"}, {last, R"({"chapter": 2, "progress": 1})"}};
  for (auto [progress, sent] : cases) {
    ReceiveMissions(News(
        MissionJson(1, chapter.storyMissions[size_t(progress)]->id, R"(, "points": 1)"), NewMissions::None, arcProgress(progress)));
    const auto mission = missions().GetMissions()[0];
    ASSERT_TRUE(mission);
    EXPECT_EQ(AwaitAnswer([&](auto callback) { missions().ClaimMission(mission, callback); }), ErrorCode::SUCCESS);
    const Value claim = Sent("missionsClaim");
    EXPECT_EQ(engine::WriteJson(claim["arcProgress"]["Campaign"]), engine::WriteJson(ReadJson(sent)));
    EXPECT_EQ(claim["items"]["c_Star"].AsInt(), mission->GetStarsAmount());
    ASSERT_EQ(claim["characterRelations"].Count(), 1u);
    EXPECT_EQ(claim["characterRelations"].AsMap().begin()->second.AsInt(), 1)
        << "the relationship with the mission's character improves";
  }
}

TEST_F(Missions, ARefusedClaimDoesNotAdvanceTheStory) {
  Refuse("missionsClaim", ErrorCode::EVENT_NO_ROUND_SET);
  ReceiveMissions(News(MissionJson(1, story->chapters[0]->storyMissions[0]->id)));
  const auto mission = missions().GetMissions()[0];
  EXPECT_EQ(AwaitAnswer([&](auto callback) { missions().ClaimMission(mission, callback); }), ErrorCode::EVENT_NO_ROUND_SET);
  EXPECT_EQ(missions().GetMissionArcProgress(story), 0);
  mission->SetProgress(1);
  EXPECT_TRUE(missions().IsRequiredToSendMissions()) << "a mission that couldn't be claimed can still progress";
}

TEST_F(Missions, TheProgressOfAStoryIsStoredLocally) {
  ReceiveMissions(News("", NewMissions::None, R"(, "missionsArcs": {"Campaign": {"chapter": 2, "fillers": 1, "progress": 3}})"));
  missions().LoadLocalCache();  // at the next start, the server omits what the device has stored
  EXPECT_EQ(missions().GetMissionArcChapter(story), 1);
  EXPECT_EQ(missions().GetMissionArcProgress(story), 2);
  EXPECT_EQ(missions().GetNumberOfFillersForArc(story), 1);
}

TEST_F(Missions, AMissionForACarTypeRefusesOtherTypes) {
  int restricted = 0;
  for (int chapter = 0; chapter < int(story->chapters.size()); ++chapter) {
    missions().SetMissionArcChapter(story, chapter);
    for (int i = 0; i < int(story->chapters[chapter]->storyMissions.size()); ++i) {
      missions().SetMissionArcProgress(story, i);
      const auto mission = missions().GenerateNewMission(0, {});
      if (mission->LoansCar() || mission->Mission()->restrictedCarType != eCarType::Muscle) continue;
      ++restricted;
      EXPECT_TRUE(mission->ValidateCarRestriction(Data_Cars::car().challenger1970())) << mission->Mission()->id;
      EXPECT_FALSE(mission->ValidateCarRestriction(Data_Cars::car().civic())) << mission->Mission()->id;
    }
  }
  EXPECT_GT(restricted, 0);
}

TEST_F(Missions, ASkippedMissionIsReplacedAndDelaysItsStory) {
  const auto& chapter = *story->chapters[0];
  ReceiveMissions(News(MissionJson(1, chapter.storyMissions[0]->id)));
  EXPECT_EQ(
      AwaitAnswer([&](auto callback) { missions().SpendMissionSkip(missions().GetMissions()[0], callback); }), ErrorCode::SUCCESS);
  const Value sent = Sent("missionsSkip");
  EXPECT_TRUE(DMission::GetMission(sent["missions"]["1"]["missionID"].AsText())->IsFillerMission());
  EXPECT_EQ(missions().GetNumberOfFillersForArc(story), story->fillersOnSkippingMission);
  EXPECT_EQ(engine::WriteJson(sent["items"]), engine::WriteJson(ReadJson(R"({"c_Gold": 0})"))) << "the first one is free";
  Refuse("missionsSkip", ErrorCode::EVENT_NO_ROUND_SET);
  EXPECT_EQ(AwaitAnswer([&](auto callback) { missions().SpendMissionSkip(missions().GetMissions()[0], callback); }),
      ErrorCode::EVENT_NO_ROUND_SET);
  Allow("missionsSkip");
  AwaitAnswer([&](auto callback) { missions().SpendMissionSkip(missions().GenerateNewMission(0, {}), callback); });
  EXPECT_EQ(missions().GetNumberOfFillersForArc(story), story->fillersOnSkippingMission)
      << "only skipping a story mission, which the server has to accept, adds fillers";
  for (int left = story->fillersOnSkippingMission; left > 0; --left) {
    const auto filler = missions().GenerateNewMission(0, {});
    EXPECT_TRUE(filler->Mission()->IsFillerMission()) << left;
    AwaitAnswer([&](auto callback) { missions().ClaimMission(filler, callback); });
    EXPECT_EQ(Sent("missionsClaim")["arcProgress"]["Campaign"]["fillers"].AsInt(), left - 1) << "for the next start";
  }
  EXPECT_EQ(missions().GenerateNewMission(0, {})->Mission(), chapter.storyMissions[0]) << "after the fillers, the story continues";
}

TEST_F(Missions, ARefusedSkipReloadsTheMissions) {
  ReceiveMissions(News(MissionJson(4, "SpecialOps_01")));
  Refuse("missionsSkip", ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
  Answer("missionsGet", News(MissionJson(4, "SpecialOps_05")).c_str());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { missions().SpendMissionSkip(missions().GetMissions()[3], callback); }),
      ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
  EXPECT_EQ(missions().GetMissions()[3]->Mission()->id, "SpecialOps_05") << "the game hasn't loaded the server's mission";
}

TEST_F(Missions, SkippingBecomesFreeAgain) {
  ReceiveMissions(R"({"missionsMeta": {"missionsTimers": {"skip": {"next": 1800000100, "maxFreeMissionsSkip": 1, "freeAvailable": 0,
      "numberUsed": 1}}, "missions": {}}})");
  EXPECT_FALSE(missions().IsSkipFree());
  EXPECT_GT(missions().SkipCost(), 0);
  world::Frames(102, 1);  // 102 s
  EXPECT_TRUE(missions().IsSkipFree());
  EXPECT_EQ(missions().SkipCost(), 0);
}

TEST_F(Missions, ProgressDuringACallCounts) {
  constexpr const char* missionId = "ChallengeMission_36";
  ReceiveMissions(News(MissionJson(1, missionId, R"(, "points": 1)")));
  const auto mission = [] { return missions().GetMissions()[0]; };
  const auto sendProgress = [&](const char* answer, int progressDuringCall) {
    Answer("sessionKeepAlive", answer);
    AwaitAnswer([&](auto callback) {
      user().ProgressData().SendMiscDataIfRequired(callback);
      mission()->IncrementProgress(progressDuringCall);
    });
  };
  mission()->SetProgress(2);
  sendProgress(R"({"missionsPoints": {"updates": {"1": {"points": 2}}}})", 1);
  EXPECT_EQ(mission()->Progress(), 3);
  EXPECT_EQ(mission()->ServerProgress(), 2);
  Start((R"({"userID": 7, "time": 1800000000, )" + News(MissionJson(1, missionId, R"(, "points": 2)")).substr(1)).c_str());
  EXPECT_EQ(mission()->Progress(), 3) << "a restart loses progress that wasn't sent";
  sendProgress(R"({"missionsPoints": {"updates": {"1": {"points": 1}}}})", 0);
  EXPECT_EQ(mission()->Progress(), 1) << "the server knows the sent progress, so its value wins";
  mission()->SetProgress(2);
  AwaitAnswer([](auto callback) { user().ConfirmDeviceActive(callback); });
  EXPECT_EQ(Sent("sessionActive")["missionsPoints"]["1"]["points"].AsInt(), 2)
      << "the progress has to be sent first, since the answer replaces it";
}

TEST_F(Missions, ANewMissionDoesNotInheritTheProgressOfTheLastOne) {
  const struct {
    const char *id, *seed;
    int progress;
  } cases[] = {{"ChallengeMission_36", "5", 2}, {"ChallengeMission_36", "6", 0}, {"ChallengeMission_29", "5", 0}};
  for (auto& [id, seed, progress] : cases) {
    ReceiveMissions(News(MissionJson(1, "ChallengeMission_36", R"(, "seed": 5)")));
    Answer("missionsGet", News(MissionJson(1, id, std::string(R"(, "seed": )") + seed)).c_str());
    AwaitAnswer([](auto callback) {
      missions().UpdateMissions(callback, {.forceRefresh = true});
      missions().GetMissions()[0]->SetProgress(2);  // during the call
    });
    EXPECT_EQ(missions().GetMissions()[0]->Progress(), progress) << id << seed;
  }
}

TEST_F(Missions, ADriveOnlyCountsWithAllowedDamageAndCar) {
  const struct {
    const char* restriction;
    float damage;  // %
    bool counts;
  } drives[] = {{"", 29, true}, {"", 31, false}, {R"(, "carName": "civic")", 0, true}, {R"(, "carName": "escort")", 0, false},
      {R"(, "carType": "Muscle")", 0, false}, {R"(, "carTier": "Tier5")", 0, false}};
  MissionProgressData drive{.GameMode = Data_Gameplay::Challenges().Daily_Distance(), .Car = Data_Cars::car().civic()};
  for (auto& [restriction, damage, counts] : drives) {
    for (const bool isReloaded : {false, true}) {
      ReceiveMissions(News(MissionJson(1, "ChallengeMission_12", restriction)));  // 4000 m with at most 30 % damage
      if (isReloaded) missions().LoadLocalCache();
      drive.DamageReceived = damage;
      missions().IncrementMissionProgress(DMission::eGoalCondition::DistanceDriven, 5000, drive);
      EXPECT_EQ(missions().GetMissions()[0]->IsComplete(), counts)
          << "damage " << damage << restriction << (isReloaded ? ", after a restart" : "");
      ReceiveMissions(News(MissionJson(1, "ChallengeMission_29")));  // otherwise, the next mission would keep the progress
    }
  }
}

TEST_F(Missions, DistanceWithLittleDamageIsCompletedDuringTheDrive) {
  engine::Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>()->SetEnabled(false);
  DRace run;
  run.isEndless = true;
  run.gameMode = Data_Gameplay::Challenges().Daily_Distance();
  user().ProgressData().currentRace = &run;
  for (const float damage : {29.f, 31.f}) {
    ReceiveMissions(News(MissionJson(1, "ChallengeMission_12")));  // 4000 m with at most 30 % damage
    LevelGoalCheck::SetGoalParams(&run);
    LevelGoalCheck::AddPlayerDamage(damage);
    for (const float distance : {3990.f, 4010.f}) {
      LevelGoalCheck::SetDistance(distance);
      const bool isComplete = distance > 4000 && damage < 30;
      EXPECT_EQ(missions().GetMissions()[0]->IsComplete(), isComplete) << damage << "% damage after " << distance << " m";
    }
    ReceiveMissions(News(MissionJson(1, "ChallengeMission_29")));
  }
}

TEST_F(Missions, GoalsForASingleDriveDoNotAddUp) {
  const MissionProgressData drive{.GameMode = Data_Gameplay::Challenges().Daily_Distance(), .Car = Data_Cars::car().civic()};
  ReceiveMissions(News(MissionJson(1, "ChallengeMission_29")));
  const auto mission = missions().GetMissions()[0];
  const float required = float(mission->Required());
  for (const float distance : {.6f * required, .6f * required, required}) {
    missions().IncrementMissionProgress(DMission::eGoalCondition::DistanceDriven, distance, drive);
    EXPECT_EQ(mission->IsComplete(), distance == required);
  }
}

TEST_F(Missions, RewardsDependOnTheNextUpgradeOfTheUsedCar) {
  for (auto& [id, car] : user().GarageData().StoredCars())
    EXPECT_EQ(MissionData::GetAdapativeRewardTable(car.get())->upgradeLevel, car->GetUpgradeLevel() + 1) << id;
}

TEST_F(Missions, HaveGoalsWithRoundNumbers) {
  const struct {
    float amount;
    int takedowns, distance;  // the rounded amount, as a number of takedowns or as a distance
  } cases[] = {{3.2f, 5, 4}, {41, 40, 45}, {97.5f, 100, 100}, {612, 610, 620}, {1234, 1200, 1300}};
  for (auto& [amount, takedowns, distance] : cases) {
    EXPECT_EQ(MissionData::RoundTakedownScoreRequirement(amount), takedowns);
    EXPECT_EQ(MissionData::RoundDistanceRequirement(amount), distance);
  }
}

TEST_F(Missions, PayWhatTheyPromise) {
  for (const char* id : {"SpecialOps_01", "SpecialOps_04"}) {  // the first one pays gold, the second one cards
    ReceiveMissions(News(MissionJson(1, id, R"(, "points": 1)")));
    const auto mission = missions().GetMissions()[0];
    EXPECT_GT(mission->GetGoldAmount() + mission->GetCardsAmount(), 0);
    AwaitAnswer([&](auto callback) { missions().ClaimMission(mission, callback); });
    int cards = 0;
    const Value items = Sent("missionsClaim")["items"];
    for (auto& [item, amount] : items.AsMap()) cards += item.starts_with("u_") ? amount.AsInt() : 0;
    EXPECT_EQ(cards, mission->GetCardsAmount());
    EXPECT_EQ(items["c_Gold"].AsInt(), mission->GetGoldAmount());
  }
}

TEST_F(Missions, AClaimedMissionPaysOnlyOnceEvenAfterARestart) {
  for (const char* status : {"", "claimed"}) {
    ReceiveMissions(News(MissionJson(1, "SpecialOps_01", std::string(R"(, "points": 1, "status": ")") + status + "\"")));
    for (int starts = 0; starts < 2; ++starts) {
      EXPECT_EQ(missions().AreAnyMissionsClaimable(), !*status) << starts;
      missions().LoadLocalCache();
    }
  }
  ReceiveMissions(News(MissionJson(1, "SpecialOps_01", R"(, "points": 1)")));
  Refuse("missionsClaim", ErrorCode::MISSION_ALREADY_CLAIMED);  // the first answer was lost
  Answer("missionsGet", News(MissionJson(1, "SpecialOps_01", R"(, "status": "claimed")")).c_str());
  Answer("profileGetInventory", R"({"items": {"c_Gold": 44}})");
  EXPECT_EQ(AwaitAnswer([](auto callback) { missions().ClaimMission(missions().GetMissions()[0], callback); }), ErrorCode::SUCCESS);
  EXPECT_FALSE(missions().AreAnyMissionsClaimable());
  EXPECT_EQ(user().Gold(), 44);
}

// The server stores difficulties in millionths. The harder a mission is, the stronger its rivals.
TEST_F(Missions, DifficultyAdaptsToThePlayersCars) {
  for (const bool isHard : {false, true}) {
    const int before = isHard ? 900'000 : 0;
    ReceiveMissions(News(MissionJson(1, "SpecialOps_01", R"(, "points": 1)"), NewMissions::None,
        R"(, "globalDifficulty": )" + std::to_string(before)));
    AwaitAnswer([&](auto callback) { missions().ClaimMission(missions().GetMissions()[0], callback); });
    const int64_t next = Sent("missionsClaim")["globalDifficulty"].AsLong();
    EXPECT_TRUE(isHard ? next < before : next > before) << next;
  }
  ReceiveMissions(News(MissionJson(1, "SpecialOps_01", R"(, "difficulty": 1000000, "carName": "civic")")));
  const auto limits = DUpgradeData::GetPILimits({.car = Data_Cars::car().civic()});
  EXPECT_EQ(missions().GetMissions()[0]->DifficultyPI(), int(limits.max)) << "only this car may be used";
}

// A boss appears after 20 other missions, unless the player still has one.
TEST_F(Missions, ABossAppearsAfterTwentyOtherMissions) {
  constexpr int slot = 3;
  for (auto [counter, placed, comes] : {std::tuple{19, "", false}, {20, "", true}, {20, "boss", false}}) {
    const std::string boss = Data_Missions::BossMissions().Item(0)->id;
    ReceiveMissions(
        News(*placed ? MissionJson(5, boss) : "", NewMissions::None, R"(, "missionsBossCounter": )" + std::to_string(counter)));
    EXPECT_EQ(missions().GenerateNewMission(slot, {})->Mission()->IsBossMission(), comes) << counter << placed;
  }
  ReceiveMissions(News("", NewMissions::None, R"(, "missionsBossCounter": 20)"));
  ASSERT_FALSE(user().GarageData().HasAnyCarsOfRarity(eRarity::Rare));
  for (int i = 0; i < 50; ++i) {
    const auto boss = missions().GenerateNewMission(slot, {});
    EXPECT_TRUE(boss->GetCardsAmount() == 0 || boss->GetCardType()) << "the boss promises cards that no car of the player can use";
  }
}

TEST_F(Missions, RandomMissionsOnTheBoardDiffer) {
  ReceiveMissions(News(""));
  for (int i = 0; i < 30; ++i) {
    UserMissionsData::Missions made;
    for (int slot = 2; slot < 5; ++slot) made.push_back(missions().GenerateNewMission(slot, made));
    std::set<std::tuple<std::string, DMission::eGoalCondition, int>> kinds;
    for (auto& one : made) {
      const DMission& mission = *one->Mission();
      const bool isRace = mission.gameMode.empty() && mission.condition == DMission::eGoalCondition::None;
      kinds.insert({mission.gameMode, mission.condition, isRace ? int(mission.race->raceMode) : 0});
      EXPECT_LT(one->Seed(), -1);
      EXPECT_TRUE(!one->HasCarRestriction() || mission.HasCarRestriction() ||
          std::ranges::any_of(
              user().GarageData().StoredCars(), [&](auto& car) { return one->ValidateCarRestriction(car.second->DCar()); }));
    }
    EXPECT_EQ(kinds.size(), made.size());
  }
}

TEST_F(Missions, EnduranceMissionsNeedTheUnlockedMode) {
  ReceiveMissions(News(""));
  for (const int level : {1, 2}) {
    Answer("profileGetInventory", (R"({"items": {"c_Level": )" + std::to_string(level) + "}}").c_str());
    AwaitAnswer([](auto callback) { user().InventoryData().RefreshInventory(callback); });
    int enduranceMissions = 0;
    for (int i = 0; i < 200; ++i)
      if (missions().GenerateNewMission(3, {})->Mission()->gameMode == Data_Gameplay::Challenges().Daily_Distance()->id)
        ++enduranceMissions;
    EXPECT_EQ(enduranceMissions > 0, level > 1) << "level " << level;
  }
}

TEST_F(Missions, UpgradeMissionsNeedAnUpgradableCar) {
  ReceiveMissions(News(""));
  const auto areUpgradeMissionsDrawn = [] {
    for (int i = 0; i < 300; ++i)
      if (missions().GenerateNewMission(3, {})->Mission()->condition == DMission::eGoalCondition::UpgradeCar) return true;
    return false;
  };
  EXPECT_TRUE(areUpgradeMissionsDrawn());
  for (auto& [guid, car] : user().GarageData().StoredCars())
    car->ParseServerCarData(Value::Map{{"name", car->CarID()}, {"upgrade", 10000}});
  EXPECT_FALSE(areUpgradeMissionsDrawn());
}

TEST_F(Missions, UpgradingACarCompletesAnUpgradeMission) {
  ReceiveMissions(News(""));
  auto wanted = missions().GenerateNewMission(3, {});
  while (wanted->Mission()->condition != DMission::eGoalCondition::UpgradeCar) wanted = missions().GenerateNewMission(3, {});
  ReceiveMissions(News(MissionJson(1, wanted->Mission()->id)));
  const auto civic = user().GarageData().GetCar("g1");
  Answer("carUpgrade", R"({"carDetails": {"name": "civic", "upgrade": 1000}})");
  AwaitAnswer([&](auto callback) { civic->UpgradeCarCashAndCards(0, callback); });
  EXPECT_TRUE(missions().GetMissions()[0]->IsComplete());
  missions().LoadLocalCache();
  EXPECT_EQ(missions().GetMissions()[0]->LastCarUsed(), civic) << "the mission can pay cards of this car";
}

TEST_F(Missions, FittingTheSamePartAgainDoesNotCount) {
  ReceiveMissions(News(MissionJson(1, "CustomizeMission_01")));
  const auto civic = user().GarageData().GetCar("g1");
  const auto find = [&](bool isInstalled) -> Row<DPart> {
    for (int type = int(DPart::ePartType::Front); type <= int(DPart::ePartType::Decal); ++type)
      for (const Row<DPart> part : DPart::GetPartsForCar(civic->DCar(), DPart::ePartType(type)))
        if (civic->IsPartOwned(part) && civic->IsPartInstalled(part) == isInstalled) return part;
    return nullptr;
  };
  civic->SetPart(DPart::GetNonePart(DPart::ePartType::Decal), nullptr, true);
  EXPECT_FALSE(missions().GetMissions()[0]->IsComplete()) << "the car had no decal, so nothing has changed";
  for (const bool isAnother : {false, true}) {
    ASSERT_TRUE(find(!isAnother));
    civic->SetPart(find(!isAnother), nullptr, true);
    EXPECT_EQ(missions().GetMissions()[0]->IsComplete(), isAnother);
  }
}
