#include "core/UnbiasedTime.h"
#include "game/data/cars/DCustomiseUnlock.h"
#include "game/data/missions/DTutorialMissionSet.h"
#include "game/data/player/DUserLevel.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/events/Community.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/cases/RewardData.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/CommunityEventInfo.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/UserStatsData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct Progress : Player {
  static UserProgressData& progress() { return user().ProgressData(); }
};

TEST_F(Progress, ChangedTextsAreSentOnce) {
  Start(existingPlayer);
  progress().SetMiscData("mine", "{\"a\": 1}");
  EXPECT_TRUE(progress().IsRequiredToSendMiscData());
  AwaitAnswer([&](auto callback) { progress().SendMiscDataIfRequired(callback); });
  EXPECT_EQ(Sent("sessionKeepAlive")["data"]["mine"], "{\"a\": 1}");
  EXPECT_FALSE(progress().IsRequiredToSendMiscData());
  server.Calls();
  AwaitAnswer([&](auto callback) { progress().SendMiscDataIfRequired(callback); });
  EXPECT_EQ(server.Calls(), "");

  Value::Map taken{{"data", 1}};
  progress().SetMiscData("mine", "other");
  progress().GetMiscData(taken);
  EXPECT_EQ(taken["data"], 1) << "a call that has its own data keeps it";
}

TEST_F(Progress, AnAnswerDoesNotRevertChangesMadeDuringTheCall) {
  Start(existingPlayer);
  const auto send = [](auto callback) { progress().SendMiscDataIfRequired(callback); };
  const auto steering = KovraEngine::eSteeringType::Drag;
  progress().SetMiscData("mine", "1");
  AwaitAnswer([&](auto callback) {
    send(callback);
    progress().SetMiscData("mine", "2");
    user().SettingsData().SetSteerControls(steering);
  });
  EXPECT_EQ(UserSettingsData::SteerControls(), steering);
  EXPECT_EQ(Sent("sessionKeepAlive")["data"]["mine"], "1");

  const auto startWith = [&](const char* mine) {  // the next start, before which nothing was sent
    engine::Reset();
    Storage::ServerSettings().SetServerURL(server.Address());
    Start((R"({"userID": 7, "time": 1800000000, "data": {"mine": ")" + std::string(mine) + "\"}}").c_str());
    Value::Map next;
    progress().GetMiscData(next);
    return next["data"]["mine"];
  };
  EXPECT_EQ(startWith("1"), "2") << "the server knows no better";
  EXPECT_TRUE(startWith("another device's").IsNone());
}

TEST_F(Progress, SettingsOfEarlierVersionsReachOtherDevicesCompletely) {
  Start(existingPlayer);
  user().SettingsData().ParseServerUserSettings(Value("1,1,2"));  // kilometres, inverted controls, boost by multi-touch
  Value::Map sent;
  progress().GetMiscData(sent);
  const Value settings = engine::ReadJson(sent["data"]["settings"].AsText());
  EXPECT_TRUE(settings["metric"].AsBool());
  EXPECT_TRUE(settings["flipped"].AsBool());
  EXPECT_EQ(settings["boost"].ToText(), "MultiTouchTap");
}

TEST_F(Progress, TextsFromTheServerRestoreTheProfile) {
  Start(
      R"({"userID": 7, "time": 1800000000, "data": {"tutorial": "{\"Training\": 99, \"upgrade\": 2}", "playTime": "{\"time\": 120}",
           "settings": "{\"metric\": true, \"steer\": \"Drag\", \"boost\": \"none such\", \"flippedTap\": true, \"flipped\": false}",
           "raceStats": "{\"Race\": 3, \"Series\": 1}"}})");
  EXPECT_EQ(user().TutorialData().GetTutorialProgress(Tutorial::Upgrade), 2);
  EXPECT_TRUE(user().TutorialData().IsTutorialCompleted(Tutorial::Training));
  EXPECT_EQ(user().StatsData().PlayTime(), 120);
  EXPECT_TRUE(UserSettingsData::MetricUnits());
  EXPECT_TRUE(UserSettingsData::TapSteeringFlippedControls());
  EXPECT_FALSE(UserSettingsData::DragSteeringFlippedControls());
  EXPECT_EQ(UserSettingsData::BoostControls(), KovraEngine::eBoostControlType::SwipeUp);
  EXPECT_EQ(progress().FormattedRaceStats(), "{Race=3,Series=1}");
  progress().IncrementRaceStats("Race");
  EXPECT_EQ(progress().FormattedRaceStats(), "{Race=4,Series=1}");

  // The format of earlier versions.
  Start(R"({"userID": 7, "time": 1800000000, "save": {"tutorial": "5,2", "settings": "0,1,2,1", "stats": "6400,1,8"}})");
  EXPECT_EQ(user().TutorialData().GetTutorialProgress(Tutorial::VersusRace1), 2);
  EXPECT_EQ(UserSettingsData::BoostControls(), KovraEngine::eBoostControlType::MultiTouchTap);
  EXPECT_FALSE(UserSettingsData::MetricUnits());
  EXPECT_FLOAT_EQ(user().StatsData().LastVersionPlayed(), 1.8f);
}

TEST_F(Progress, ADeviceWithLessTutorialProgressDoesNotRevertIt) {
  UserTutorialData& lessons = user().TutorialData();
  Start(R"({"userID": 7, "time": 1800000000})");
  lessons.SetTutorialProgress(Tutorial::Upgrade, 3);
  for (const int received : {2, 4}) {
    lessons.ParseServerTutorialProgress(Value::Map{{"Upgrade", received}});
    EXPECT_EQ(lessons.GetTutorialProgress(Tutorial::Upgrade), std::max(received, 3));
  }
}

TEST_F(Progress, SteeringComesFromThePlayersOtherDevice) {
  Start(R"({"userID": 7, "time": 1800000000, "data": {"settings": "{\"steer\": \"Drag\"}"}})");
  EXPECT_EQ(UserSettingsData::SteerControls(), KovraEngine::eSteeringType::Drag);
}

TEST_F(Progress, SkipsCostMoreAndMore) {
  const auto cost = [&](int used, int free, int64_t next) {
    const std::string details = R"({"userID": 7, "time": 1800000000, "skipDetails": {"next": )" + std::to_string(next) +
        R"(, "freeAvailable": )" + std::to_string(free) + R"(, "numberUsed": )" + std::to_string(used) + "}}";
    Start(details.c_str());
    return progress().SkipCost();
  };
  EXPECT_EQ(cost(9, 1, 1900000000), 0);
  EXPECT_EQ(cost(9, 0, 1700000000), 0) << "the time is over";
  EXPECT_EQ(cost(0, 0, 1900000000), 10);
  EXPECT_LT(cost(4, 0, 1900000000), cost(6, 0, 1900000000));
  EXPECT_EQ(cost(60, 0, 1900000000), cost(600, 0, 1900000000));
  EXPECT_EQ(UserProgressData::CalculateExtenderCost(100, 1.5f, 2), 225);
}

TEST_F(Progress, ReturningPlayersGetACase) {
  user().TutorialData().SetAllTutorialsAsCompleted();
  const struct {
    int days;
    const char* version;
    std::set<std::string> cases;  // one of these
  } table[] = {{0, "1.8"}, {2, "1.8"}, {5, "1.8", {"Returning_01"}}, {20, "1.8", {"Returning_01", "Returning_02"}},
      {40, "1.8", {"Returning_02", "Returning_03"}}, {0, "0"}, {0, "1.0", {"UpdateApp"}}, {0, "1.3"}};
  for (auto& c : table) {
    engine::Reset();
    user().TutorialData().SetAllTutorialsAsCompleted();
    UserStatsData& stats = user().StatsData();
    const int64_t seen = UnbiasedTime::Now() - (int64_t(c.days) * 24 * 3600 + 60) * engine::Clock::TicksPerSecond;
    std::set<std::string> got;
    for (int times = 0; times < 20; ++times) {
      stats.ParseStatsData(Value::Map{{"lastPlayed", seen}, {"lastVersion", c.version}});
      EXPECT_EQ(stats.CheckVersionAndReturningRewards(), !c.cases.empty()) << c.days << " " << c.version;
      if (stats.PendingVersionUpdateReward()) got.insert(stats.PendingVersionUpdateReward()->id);
      else if (stats.PendingUserReturnedReward()) got.insert(stats.PendingUserReturnedReward()->id);
      EXPECT_EQ(stats.LastDatePlayed() == seen, stats.PendingUserReturnedReward() != nullptr);
      stats.SetVersionUpdateRewardClaimed();
      stats.SetUserReturnedRewardClaimed();
    }
    EXPECT_EQ(got, c.cases) << "after " << c.days;
    stats.ParseStatsData(Value::Map{{"lastPlayed", seen}, {"lastVersion", c.version}});
    stats.CheckVersionAndReturningRewards();
    stats.DeleteLocalCache();
    EXPECT_FALSE(stats.PendingVersionUpdateReward()) << "the reward belongs to the previous player";
    EXPECT_FALSE(stats.PendingUserReturnedReward()) << "the reward belongs to the previous player";
  }
  engine::Reset();
  user().StatsData().ParseStatsData(Value::Map{{"lastPlayed", 1}, {"lastVersion", "1.8"}});
  EXPECT_FALSE(user().StatsData().CheckVersionAndReturningRewards()) << "players get no bonus during the tutorial";
}

TEST_F(Progress, UpgradesRaiseTheLevelOnceTheServerAgrees) {
  Start(existingPlayer);
  EXPECT_EQ(user().LevelPoints(), user().GarageData().GetCar("g2")->GetUpgradeLevel() * 100);
  const int enough = DUserLevel::GetLevelData(3)->totalToNextLevel / 100 - user().LevelPoints() / 100;
  for (const int upgrades : {enough - 1, enough}) {
    user().SetBonusUpgradePoints(upgrades);
    user().CalculateUserLevel();
    EXPECT_EQ(user().IsLevelUpPending(), upgrades == enough);
  }
  user().SetBonusUpgradePoints(500);
  user().CalculateUserLevel();
  EXPECT_EQ(user().UserLevel(), 3) << "as far as the server has awarded";
  EXPECT_TRUE(user().IsLevelUpPending());
  Answer("profileLevelUp", R"({"items": {"c_Level": 4}, "pendingCases": {"p1": {"type": "LevelUp", "category": "instant"}}})");
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user().LevelUp(callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(user().UserLevel(), 4);
  EXPECT_EQ(Sent("profileLevelUp")["newUserLevel"], 4);
  EXPECT_TRUE(user().CaseData().AreAnyInstantCasesPending()) << "its case";
}

// The home screen opens after a pending level-up, so that has to end, whatever the server answers.
TEST_F(Progress, ARefusedLevelUpDoesNotBlockTheHomeScreen) {
  const auto ask = [&] { return AwaitAnswer([&](auto callback) { user().LevelUp(callback); }); };
  const auto begin = [&] {
    engine::Reset();
    Storage::ServerSettings().SetServerURL(server.Address());
    Start(existingPlayer);
    user().SetBonusUpgradePoints(500);
    user().CalculateUserLevel();
    EXPECT_TRUE(user().IsLevelUpPending());
  };
  begin();
  Refuse("profileLevelUp", 0);
  Answer("sessionWhoAmI", R"({"userID": 7, "time": 1800000000, "bonusUpgradePoints": 0})");
  EXPECT_EQ(ask(), 0);
  EXPECT_FALSE(user().IsLevelUpPending()) << "the server knows better";

  begin();
  Answer("sessionWhoAmI", "{}");
  EXPECT_EQ(ask(), 0);
  EXPECT_TRUE(user().IsLevelUpPending());
  EXPECT_EQ(ask(), 0);
  EXPECT_FALSE(user().IsLevelUpPending());
  user().SetBonusUpgradePoints(600);
  user().CalculateUserLevel();
  EXPECT_TRUE(user().IsLevelUpPending()) << "another upgrade";

  Allow("profileLevelUp");
  Answer("profileLevelUp", "{}");
  begin();
  for (int times = 0; times < 2; ++times) EXPECT_EQ(ask(), ErrorCode::SUCCESS);
  EXPECT_FALSE(user().IsLevelUpPending()) << "the server accepts the call without raising the level";
}

TEST_F(Progress, RewardsAreConvertedToTheServersFormat) {
  Start(existingPlayer);
  RewardData rewards;
  const Row<DCar> owned = Data_Cars::car().civic(), unowned = Data_Cars::car().challenger1970();
  rewards.AddRewards(DRewardable::GetRewardForCurrency(eCurrencyType::Gold), -30);
  rewards.AddRewards(owned, 2);
  rewards.AddRewards(owned, 1);
  rewards.AddRewards(unowned, 1);
  EXPECT_EQ(rewards.NewCars(), std::vector{unowned});
  Value items, newCars, parts;
  rewards.CompileRewardsForServer(items, newCars, parts);
  EXPECT_EQ(items, engine::ReadJson(R"({"c_Gold": -30, "u_civic": 3, "u_challenger1970": 1})"));
  const Value& won = newCars["challenger1970"];
  EXPECT_EQ(won["carName"], "challenger1970");
  EXPECT_EQ(won["carDisplay"].AsText(), unowned->GetPresetSerializedDescriptor(won["preset"].AsInt() - 1)) << "from 1";
  EXPECT_TRUE(std::ranges::count(parts["challenger1970"].AsList(), Value("none")));
  const std::vector<Row<DPart>> paints = DPart::GetPartsForCar(owned, DPart::ePartType::Paint);
  DCustomiseUnlock first(owned, paints.at(1)), second(owned, paints.at(2));
  for (DCustomiseUnlock* won : {&first, &second, &first}) rewards.AddRewards(won, 1);
  rewards.CompileRewardsForServer(items, newCars, parts);
  EXPECT_EQ(parts["civic"], Value(Value::List{paints[1]->id, paints[2]->id})) << "each once";

  const auto read = RewardData::ParseServerReturnedRewards(engine::ReadJson(R"({"c_Gold": 20, "u_civic": {"qty": 2}, "x_1": 3})"));
  EXPECT_EQ(read.size(), 2u);
  EXPECT_EQ(read.at(owned), 2);

  Answer("profileUpdateInventory",
      (R"({"items": {"c_Gold": 2000000001, "c_Cash": -5}, "carParts": {"civic": [")" + paints[1]->id + "\"]}}").c_str());
  EXPECT_EQ(AwaitAnswer([&](auto callback) { user().InventoryData().SendRewardsToServer(rewards, callback); }), ErrorCode::SUCCESS);
  EXPECT_EQ(user().Gold(), 2'000'000'000);
  EXPECT_EQ(user().Cash(), 0);
  EXPECT_TRUE(user().GarageData().IsCustomisePartUnlocked(owned, paints[1]));
}

// Set_Tobrel is the previous version of the tutorial. Players who had nearly finished it needn't play the current one.
TEST_F(Progress, TutorialsUnlockTheGameStepByStep) {
  const struct {
    const char* data;
    const char* set;
    int training;
    bool isRestricted;
    bool missions;
  } cases[] = {{"{}", "Set_Version2", 0, true, false},
      {R"({\"Training\": 99, \"VersusRace1\": 99})", "Set_Version2", 99, true, false},
      {R"({\"tutorialMissionSet\": \"Set_Tobrel\", \"Training\": 3, \"DailyDistance\": 5})", "Set_Tobrel", 99, false, true},
      {R"({\"tutorialMissionSet\": \"Set_Tobrel\", \"Training\": 3, \"DailyDistance\": 4})", "Set_Version2", 0, true, false}};
  for (auto& c : cases) {
    user().DeleteLocalCache();
    const std::string answer =
        R"({"userID": 7, "time": 1800000000, "versus": {"Versus_4p": {"league": "Versus_4p_League01", "score": )" +
        std::string(c.missions ? "400" : "399") + R"(}}, "data": {"tutorial": ")" + c.data + "\"}}";
    Start(answer.c_str());
    UserTutorialData& tutorials = user().TutorialData();
    EXPECT_EQ(tutorials.TutorialMissionSet()->id, c.set) << c.data;
    EXPECT_EQ(tutorials.GetTutorialProgress(Tutorial::Training), c.training) << c.data;
    EXPECT_EQ(tutorials.IsInRestrictedTutorial(), c.isRestricted) << c.data;
    EXPECT_EQ(tutorials.AreMissionsUnlocked(), c.missions) << c.data;
  }
}

TEST_F(Progress, PlayersOfGhostsAreShownAsLeadersIfTheServerSendsNone) {
  Start(existingPlayer);
  Answer("challengeGetAllData", R"({"challenges": {"Daily_Distance": {"currentRound": {"eventRoundID": 9, "seed": 11}}}})");
  AwaitAnswer([&](auto callback) { progress().RefreshChallenges(callback); });
  const auto challenge = progress().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance());
  ASSERT_TRUE(challenge);
  ASSERT_TRUE(challenge->Race());
  ASSERT_FALSE(challenge->TopPlayers()[0]);
  const std::string run =
      R"({"userID": 21, "userDisplayName": "Ada", "ghostID": "a", "levelID": ")" + challenge->Race()->LevelName();
  Answer("raceGetChallengeGhosts", (R"({"ghostData": [)" + run + "\"}]}").c_str());
  challenge->GetTopPlayersGhosts();
  ASSERT_TRUE(world::Await([] { return !ChallengeInfo::GetTopPlayersGhostsServerCallInProgress(); }));
  const auto leader = challenge->GetTopPlayerLeaderboardData(21);
  ASSERT_TRUE(leader);
  EXPECT_TRUE(leader->Ghost());
  EXPECT_EQ(leader->UserName(), "Ada");
}

// The connection may be lost during a race; then a new session sends all data again.
TEST_F(Progress, CashEarnedInARaceStaysWhenItsEventIsReceivedAgain) {
  const auto session = [](int round) {
    return R"({"userID": 7, "time": 1800000000, "chainEvents": {"1": {"stringID": "VorlanEasy", "entered": 1}},
      "challenges": {"Daily_Distance": {"currentRound": {"eventRoundID": )" +
        std::to_string(round) + R"(, "seed": 1, "cashCap": {"max": 500, "earned": 100}}}}})";
  };
  const auto challenge = [] { return progress().GetChallengeInfo(Data_Gameplay::Challenges().Daily_Distance()); };
  const auto chain = [] { return progress().GetChainEventInfo("VorlanEasy"); };
  Start(session(9).c_str());
  challenge()->RegisterRaceForCashCap();
  challenge()->TryAddToCashCapAwarded(120);
  challenge()->CashCapLimitMessageSeen = true;
  chain()->AddCashEarned(140);
  for (const int round : {9, 10}) {
    Start(session(round).c_str());
    EXPECT_TRUE(challenge()->TryAddToCashCapAwarded(30)) << round;
    EXPECT_EQ(challenge()->CashCapLimitMessageSeen, round == 9) << "the message appears once a round";
  }
  EXPECT_EQ(challenge()->CashCapAwardedThisRace(), 180);
  EXPECT_EQ(chain()->CashEarned(), 140);
}

TEST_F(Progress, CommunityEventsAreShownWhileTheServerSendsThem) {
  Start(existingPlayer);
  const Row<DGameMode> event = Data_Events::Community().Item(0);
  const std::string running = R"("1": {"stringID": ")" + event->id + R"(", "target": 9})";
  for (const bool runs : {true, false, true}) {
    Answer("eventGetCommunity", (R"({"communityTotal": {)" + (runs ? running : "") + "}}").c_str());
    AwaitAnswer([&](auto callback) { progress().RefreshCommunityEvents(callback); });
    EXPECT_EQ(progress().GetEventInfo<CommunityEventInfo>(event)->IsValid, runs);
  }
}
