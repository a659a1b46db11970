// The missions on the player's board: receiving, claiming and skipping them.
#include "game/profile/UserInventoryData.h"
#include "tests/profile/Missions.h"

using engine::ReadJson;

// ---- new missions

TEST_F(Missions, AreNotRequestedBeforeNewOnesAreDue) {
  EXPECT_EQ(Update(), ErrorCode::SUCCESS);
  EXPECT_EQ(server.Calls().find("missions"), std::string::npos);
}

TEST_F(Missions, NewOnesFillEmptyAndClaimedSlots) {
  Answer("missionsGet", BoardJson(MissionJson(2, "SpecialOps_04", R"(, "status": "claimed")"), NewMissions::AreDue).c_str());
  Answer("missionsAdd", BoardJson(MissionJson(1, "SpecialOps_01") + "," + MissionJson(2, "SpecialOps_05")).c_str());
  EXPECT_EQ(Update({.forceRefresh = true}), ErrorCode::SUCCESS);
  const Value sent = Sent("missionsAdd")["missions"];
  ASSERT_EQ(sent.Count(), 5u);
  std::set<std::string> ids;
  for (auto& [slot, mission] : sent.AsMap()) ids.insert(mission["missionID"].AsText());
  EXPECT_EQ(ids.size(), 5u) << "a mission was chosen twice";
  EXPECT_EQ(sent["1"]["missionID"].AsText(), story->chapters[0]->storyMissions[0]->id);
  EXPECT_EQ(DMission::GetMission(sent["3"]["missionID"].AsText())->gameMode, "Versus_4p");

  EXPECT_EQ(missions().ActiveMissions(), 2) << "the board has what the server has accepted";
  EXPECT_TRUE(missions().AreAnyMissionsUnseen());
}

// The home screen requests the missions, and the player opens the board before the answer arrives.
TEST_F(Missions, AnUpdateDuringAnotherWaitsForIt) {
  Answer("missionsGet", BoardJson("", NewMissions::AreDue).c_str());
  Answer("missionsAdd", BoardJson(MissionJson(1, "SpecialOps_01")).c_str());
  const int error = AwaitAnswer([](auto callback) {
    missions().UpdateMissions({}, {.forceRefresh = true});
    missions().UpdateMissions(callback);
  });
  EXPECT_EQ(error, ErrorCode::SUCCESS);
  EXPECT_EQ(missions().ActiveMissions(), 1);
}

// The server refuses new missions, for example, if the game has missed its first answer and sends them again.
TEST_F(Missions, RefusedNewOnesAreNotSentAgain) {
  for (const int error : {ErrorCode::MISSION_ALREADY_SET, ErrorCode::MISSION_TIMER_NOT_READY}) {
    missions().DeleteLocalCache();
    Receive(BoardJson("", NewMissions::AreDue));
    Refuse("missionsAdd", error);
    Answer("missionsGet", BoardJson(MissionJson(1, "SpecialOps_01")).c_str());
    EXPECT_EQ(Update(), error);
    EXPECT_EQ(missions().ActiveMissions(), 1) << "the game hasn't loaded the missions that the server has";
    EXPECT_EQ(Update(), ErrorCode::SUCCESS);
    Allow("missionsAdd");
  }
}

// ---- claiming

TEST_F(Missions, ClaimingOneAdvancesTheStory) {
  const auto& chapter = *story->chapters[0];
  const int lastMission = int(chapter.storyMissions.size()) - 1;
  const struct {
    int claimed;  // index in the first chapter
    const char* sentProgress;
  } cases[] = {{.claimed = 0, .sentProgress = R"({"progress": 2})"},
      {.claimed = lastMission, .sentProgress = R"({"chapter": 2, "progress": 1})"}};
  for (auto [claimed, sentProgress] : cases) {
    const std::string arc =
        R"(, "missionsArcs": {"Campaign": {"chapter": 1, "fillers": 0, "progress": )" + std::to_string(claimed + 1) + "}}";
    Receive(BoardJson(MissionJson(1, chapter.storyMissions[size_t(claimed)]->id, R"(, "points": 1)"), NewMissions::None, arc));
    const Mission mission = InSlot(0);
    ASSERT_TRUE(mission);
    EXPECT_EQ(Claim(mission), ErrorCode::SUCCESS);
    const Value claim = Sent("missionsClaim");
    EXPECT_EQ(claim["arcProgress"]["Campaign"], ReadJson(sentProgress));
    EXPECT_EQ(claim["items"]["c_Star"].AsInt(), mission->GetStarsAmount());
    ASSERT_EQ(claim["characterRelations"].Count(), 1u);
    EXPECT_EQ(claim["characterRelations"].AsMap().begin()->second.AsInt(), 1)
        << "the relationship with the mission's character improves";
  }
}

TEST_F(Missions, ARefusedClaimDoesNotAdvanceTheStory) {
  Refuse("missionsClaim", ErrorCode::EVENT_NO_ROUND_SET);
  Receive(BoardJson(MissionJson(1, story->chapters[0]->storyMissions[0]->id)));
  const Mission mission = InSlot(0);
  EXPECT_EQ(Claim(mission), ErrorCode::EVENT_NO_ROUND_SET);
  EXPECT_EQ(missions().GetMissionArcProgress(story), 0);
  mission->SetProgress(1);
  EXPECT_TRUE(missions().IsRequiredToSendMissions()) << "a mission that couldn't be claimed can still progress";
}

TEST_F(Missions, TheProgressOfAStoryIsStoredLocally) {
  Receive(BoardJson("", NewMissions::None, R"(, "missionsArcs": {"Campaign": {"chapter": 2, "fillers": 1, "progress": 3}})"));
  missions().LoadLocalCache();  // at the next start, the server omits what the device has stored
  EXPECT_EQ(missions().GetMissionArcChapter(story), 1);
  EXPECT_EQ(missions().GetMissionArcProgress(story), 2);
  EXPECT_EQ(missions().GetNumberOfFillersForArc(story), 1);
}

TEST_F(Missions, PayWhatTheyPromise) {
  for (const char* id : {"SpecialOps_01", "SpecialOps_04"}) {  // the first one pays gold, the second one cards
    Receive(BoardJson(MissionJson(1, id, R"(, "points": 1)")));
    const Mission mission = InSlot(0);
    EXPECT_GT(mission->GetGoldAmount() + mission->GetCardsAmount(), 0);
    Claim(mission);
    int cards = 0;
    const Value items = Sent("missionsClaim")["items"];
    for (auto& [item, amount] : items.AsMap()) cards += item.starts_with("u_") ? amount.AsInt() : 0;
    EXPECT_EQ(cards, mission->GetCardsAmount());
    EXPECT_EQ(items["c_Gold"].AsInt(), mission->GetGoldAmount());
  }
}

TEST_F(Missions, HaveTheSameDifficultyAfterARestart) {
  Receive(BoardJson(MissionJson(1, "SpecialOps_01", R"(, "difficulty": 500000, "carTier": "Tier3")")));
  const int difficulty = InSlot(0)->DifficultyPI();
  missions().LoadLocalCache();
  EXPECT_EQ(InSlot(0)->DifficultyPI(), difficulty) << "it depends on the permitted cars";
}

TEST_F(Missions, AClaimedOneStaysClaimedAfterARestart) {
  for (const bool isClaimed : {false, true}) {
    const std::string status = isClaimed ? "claimed" : "";
    Receive(BoardJson(MissionJson(1, "SpecialOps_01", R"(, "points": 1, "status": ")" + status + "\"")));
    EXPECT_EQ(missions().AreAnyMissionsClaimable(), !isClaimed);
    missions().LoadLocalCache();
    EXPECT_EQ(missions().AreAnyMissionsClaimable(), !isClaimed) << "after a restart";
  }
}

TEST_F(Missions, AClaimWhoseAnswerWasLostIsPaidOnce) {
  Receive(BoardJson(MissionJson(1, "SpecialOps_01", R"(, "points": 1)")));
  Refuse("missionsClaim", ErrorCode::MISSION_ALREADY_CLAIMED);  // the game sends the claim again
  Answer("missionsGet", BoardJson(MissionJson(1, "SpecialOps_01", R"(, "status": "claimed")")).c_str());
  Answer("profileGetInventory", R"({"items": {"c_Gold": 44}})");
  EXPECT_EQ(Claim(InSlot(0)), ErrorCode::SUCCESS);
  EXPECT_FALSE(missions().AreAnyMissionsClaimable());
  EXPECT_EQ(user().Gold(), 44) << "the server's amount already includes the reward";
}

// ---- skipping

TEST_F(Missions, ASkippedStoryMissionIsReplacedByAFiller) {
  Receive(BoardJson(MissionJson(1, story->chapters[0]->storyMissions[0]->id)));
  EXPECT_EQ(Skip(InSlot(0)), ErrorCode::SUCCESS);
  const Value sent = Sent("missionsSkip");
  EXPECT_TRUE(DMission::GetMission(sent["missions"]["1"]["missionID"].AsText())->IsFillerMission());
  EXPECT_EQ(sent["items"], ReadJson(R"({"c_Gold": 0})")) << "the first skip is free";
  EXPECT_EQ(missions().GetNumberOfFillersForArc(story), story->fillersOnSkippingMission);
}

TEST_F(Missions, ARefusedSkipAddsNoFillers) {
  Receive(BoardJson(MissionJson(1, story->chapters[0]->storyMissions[0]->id)));
  Refuse("missionsSkip", ErrorCode::EVENT_NO_ROUND_SET);
  EXPECT_EQ(Skip(InSlot(0)), ErrorCode::EVENT_NO_ROUND_SET);
  EXPECT_EQ(missions().GetNumberOfFillersForArc(story), 0);
}

TEST_F(Missions, TheStoryContinuesAfterItsFillers) {
  constexpr int fillers = 2;
  missions().SetFillersForArc(story, fillers);
  Skip(missions().GenerateNewMission(0, {}));
  EXPECT_EQ(missions().GetNumberOfFillersForArc(story), fillers) << "skipping a filler changes nothing";
  for (int left = fillers; left > 0; --left) {
    const Mission filler = missions().GenerateNewMission(0, {});
    EXPECT_TRUE(filler->Mission()->IsFillerMission()) << left;
    Claim(filler);
    EXPECT_EQ(Sent("missionsClaim")["arcProgress"]["Campaign"]["fillers"].AsInt(), left - 1);
  }
  EXPECT_EQ(missions().GenerateNewMission(0, {})->Mission(), story->chapters[0]->storyMissions[0]);
}

TEST_F(Missions, ASkipOutOfSyncReloadsThem) {
  Receive(BoardJson(MissionJson(4, "SpecialOps_01")));
  Refuse("missionsSkip", ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
  Answer("missionsGet", BoardJson(MissionJson(4, "SpecialOps_05")).c_str());
  EXPECT_EQ(Skip(InSlot(3)), ErrorCode::MISSION_SKIP_OUT_OF_SYNC);
  EXPECT_EQ(InSlot(3)->Mission()->id, "SpecialOps_05") << "the game hasn't loaded the server's mission";
}

TEST_F(Missions, SkippingBecomesFreeAgain) {
  Receive(R"({"missionsMeta": {"missions": {},
      "missionsTimers": {"skip": {"next": 1800000100, "maxFreeMissionsSkip": 1, "freeAvailable": 0, "numberUsed": 1}}}})");
  EXPECT_FALSE(missions().IsSkipFree());
  EXPECT_GT(missions().SkipCost(), 0);
  world::Frames(102, 1);  // 102 s
  EXPECT_TRUE(missions().IsSkipFree());
  EXPECT_EQ(missions().SkipCost(), 0);
}
