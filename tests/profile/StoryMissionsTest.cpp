// The missions of the story, which follow each other in chapters. Between two of them, the player may have to do filler missions.
#include "tests/profile/Missions.h"

struct StoryMissions : Missions {
  struct Progress {
    int chapter = 1;  // from 1
    int mission = 1;  // from 1
    int fillers = 0;  // missions that have to be done before the story continues
  };
  // Returns the story's progress for the mission board.
  static Value::Map StoryAt(const Progress& progress) {
    const Value campaign = Value::Map{{"chapter", progress.chapter}, {"progress", progress.mission}, {"fillers", progress.fillers}};
    return {{"missionsArcs", Value::Map{{"Campaign", campaign}}}};
  }
  const std::string& FirstMission() const { return story->chapters[0]->storyMissions[0]->id; }
  static Mission ChooseNext() { return MissionsData().GenerateNewMission(storySlot, /*newMissions=*/{}); }

  // Completes and claims a mission of the first chapter, and returns what the game reports to the server. index: from 0
  Value CompleteMission(int index) {
    const std::string& id = story->chapters[0]->storyMissions[size_t(index)]->id;
    Receive(Board({{storySlot, id, {{"points", 1}}}}, StoryAt({.mission = index + 1})));
    EXPECT_EQ(Claim(InSlot(storySlot)), ErrorCode::SUCCESS);
    return Sent("missionsClaim");
  }
};

TEST_F(StoryMissions, LeadToTheNextMissionOrChapter) {
  const int lastMission = int(story->chapters[0]->storyMissions.size()) - 1;
  EXPECT_EQ(CompleteMission(0)["arcProgress"]["Campaign"], engine::ReadJson(R"({"progress": 2})"));
  EXPECT_EQ(CompleteMission(lastMission)["arcProgress"]["Campaign"], engine::ReadJson(R"({"chapter": 2, "progress": 1})"));
}

TEST_F(StoryMissions, PayStars) {
  const Value claim = CompleteMission(0);
  EXPECT_EQ(claim["items"]["c_Star"].AsInt(), InSlot(storySlot)->GetStarsAmount());
}

TEST_F(StoryMissions, ImproveTheRelationshipWithTheirCharacter) {
  const Value relations = CompleteMission(0)["characterRelations"];
  ASSERT_EQ(relations.Count(), 1u);
  EXPECT_EQ(relations.AsMap().begin()->second.AsInt(), 1);
}

TEST_F(StoryMissions, DoNotAdvanceTheStoryIfTheServerRefusesTheClaim) {
  Refuse("missionsClaim", someError);
  Receive(Board({{storySlot, FirstMission()}}));
  const Mission mission = InSlot(storySlot);
  EXPECT_EQ(Claim(mission), someError);
  EXPECT_EQ(MissionsData().GetMissionArcProgress(story), 0);
  mission->SetProgress(1);
  EXPECT_TRUE(MissionsData().IsRequiredToSendMissions()) << "the mission can't progress any more";
}

TEST_F(StoryMissions, ContinueAfterARestart) {
  Receive(Board({}, StoryAt({.chapter = 2, .mission = 3, .fillers = 1})));
  MissionsData().LoadLocalCache();  // at the next start, the server omits data that the device has stored
  EXPECT_EQ(MissionsData().GetMissionArcChapter(story), 1);
  EXPECT_EQ(MissionsData().GetMissionArcProgress(story), 2);
  EXPECT_EQ(MissionsData().GetNumberOfFillersForArc(story), 1);
}

// ---- skipping, and filler missions

TEST_F(StoryMissions, AreReplacedByAFillerWhenSkipped) {
  Receive(Board({{storySlot, FirstMission()}}));
  EXPECT_EQ(Skip(InSlot(storySlot)), ErrorCode::SUCCESS);
  const Value sent = Sent("missionsSkip");
  EXPECT_TRUE(DMission::GetMission(sent["missions"]["1"]["missionID"].AsText())->IsFillerMission());
  EXPECT_EQ(sent["items"], engine::ReadJson(R"({"c_Gold": 0})")) << "the first skip isn't free";
  EXPECT_EQ(MissionsData().GetNumberOfFillersForArc(story), story->fillersOnSkippingMission);
}

TEST_F(StoryMissions, ARefusedSkipAddsNoFillers) {
  Receive(Board({{storySlot, FirstMission()}}));
  Refuse("missionsSkip", someError);
  EXPECT_EQ(Skip(InSlot(storySlot)), someError);
  EXPECT_EQ(MissionsData().GetNumberOfFillersForArc(story), 0);
}

TEST_F(StoryMissions, ContinueAfterTheFillers) {
  MissionsData().SetFillersForArc(story, 2);
  for (const int remainingFillers : {1, 0}) {
    const Mission filler = ChooseNext();
    EXPECT_TRUE(filler->Mission()->IsFillerMission());
    Claim(filler);
    EXPECT_EQ(Sent("missionsClaim")["arcProgress"]["Campaign"]["fillers"].AsInt(), remainingFillers);
  }
  EXPECT_EQ(ChooseNext()->Mission()->id, FirstMission());
}

TEST_F(StoryMissions, SkippedFillersDoNotCount) {
  MissionsData().SetFillersForArc(story, 2);
  Skip(ChooseNext());
  EXPECT_EQ(MissionsData().GetNumberOfFillersForArc(story), 2);
}
