#include "game/data/sheets/gameplay/Challenges.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserProgressData.h"
#include "tests/ui/garage/Garages.h"
#include "toolkit/framework/UIColors.h"
#include "ui/garage/CarTypePanel.h"
#include "ui/garage/GarageGridObjective.h"

using namespace engine;
using namespace world;

namespace {

// The list of cars for a race, headed by the race's objective: a text and a character who speaks it. A tap on the strip with an
// arrow collapses the objective to this strip, and a second tap expands it again.
struct RaceObjective : Garages {
  void OpenList(Vector2 screenSize) {
    ResizeScreen(screenSize);
    Play(.5);
    list = OpenGrid();
    Play(.5);
    objective = list->object->Get<GarageGridObjective>(Scope::Descendants)->object;
  }

  const RectTransform& Part(const char* name) const { return RectOf(*objective->FindDescendant(name)); }
  Vector2 StripPosition() const { return PointerDispatcher::CenterOf(*Part("Strip").object); }
  float CharacterAlpha() const { return objective->FindDescendant("CharacterImage")->Get<RawImage>()->Alpha(); }

  void TapOnStrip() {
    Tap(StripPosition());
    Play(1);
  }

  Ref<GarageGridPopup> list;
  Ref<SceneObject> objective;
};

}  // namespace

TEST_F(RaceObjective, ATapCollapsesItToAStrip) {
  for (const Vector2& screenSize : {portraitScreen, landscapeScreen}) {
    const bool isPortrait = screenSize == portraitScreen;
    SCOPED_TRACE(isPortrait ? "portrait" : "landscape");
    OpenList(screenSize);
    const Vector2 expandedPosition = StripPosition();
    const float expandedAngle = Part("Arrow").Angle();
    EXPECT_EQ(CharacterAlpha(), 1);

    TapOnStrip();
    const Vector2 hiddenSize = RectOf(*objective).Size() - Part("Strip").Size();
    const float hiddenLength = isPortrait ? hiddenSize.y : hiddenSize.x;
    EXPECT_EQ(CharacterAlpha(), 0);
    EXPECT_NEAR(Distance(StripPosition(), expandedPosition), hiddenLength, 3) << "more than the strip is left";
    EXPECT_NEAR(std::abs(DeltaAngle(Part("Arrow").Angle(), expandedAngle)), 180, 1);
    Close(*list);
  }
}

TEST_F(RaceObjective, TheStripStaysWhileTheCarsScrollAndExpandsItAgain) {
  for (const Vector2& screenSize : {portraitScreen, landscapeScreen}) {
    SCOPED_TRACE(screenSize == portraitScreen ? "portrait" : "landscape");
    OpenList(screenSize);
    const Vector2 expandedPosition = StripPosition();
    TapOnStrip();
    const Vector2 collapsedPosition = StripPosition();

    ListOf(*list).ScrollTo(1500, .1f);
    Play(.5);
    EXPECT_LT(Distance(StripPosition(), collapsedPosition), 2) << "the strip scrolls away";
    EXPECT_EQ(objective->Parent()->Children().back().get(), objective.Get()) << "cars cover the strip";

    TapOnStrip();
    EXPECT_LT(Distance(StripPosition(), expandedPosition), 2);
    EXPECT_EQ(CharacterAlpha(), 1);
    Close(*list);
  }
}

namespace {

// A challenge that may be restricted to some types or rarities of cars, which the list of cars names.
struct ChallengeRestrictions : Garages {
  ChallengeRestrictions() {
    UserProgressData& progress = Storage::User().ProgressData();
    progress.currentGameMode = mode;
    progress.AddEventInfo(challenge);
  }

  void Restrict(const char* json) {
    // Calls the function of the base class, since ChallengeInfo expects these data within "currentRound".
    challenge->LiveEventInfo::ParseServerData(Value::Map{{"restrictions", Value::List{ReadJson(json)}}});
  }

  // Returns the types or rarities that the list names. Those of which the player has no car are red.
  static std::vector<std::string> RequiredKinds(GarageGridPopup& list) {
    std::vector<std::string> kinds;
    for (auto& panel : list.object->All<CarTypePanel>(Scope::Descendants)) {
      const Ref<TextLabel> label = panel->object->Get<TextLabel>(Scope::Descendants);
      kinds.push_back(label->Text() + (label->GetColor() == UIColors::Font_Red ? " (red)" : ""));
    }
    return kinds;
  }

  const Row<DGameMode> mode = Data_Gameplay::Challenges().Daily_Distance();
  const Shared<ChallengeInfo> challenge = MakeShared<ChallengeInfo>(mode);
};

}  // namespace

TEST_F(ChallengeRestrictions, AreNamedAboveTheCars) {
  const struct {
    const char* restrictions;
    std::vector<std::string> requiredKinds;
  } cases[] = {
      {.restrictions = "{}", .requiredKinds = {}},
      // At most two types are named, and no rarities beside types.
      {.restrictions = R"({"carTypes": ["Street", "Hyper", "Sport"], "carRarities": ["Rare"]})",
          .requiredKinds = {"Street", "Hyper (red)"}},
      // Without types, the rarities are named.
      {.restrictions = R"({"carRarities": ["Common", "Legendary"]})", .requiredKinds = {"Common", "Legendary (red)"}},
  };
  for (const auto& [restrictions, requiredKinds] : cases) {
    Restrict(restrictions);
    const auto list = OpenGrid();
    EXPECT_EQ(RequiredKinds(*list), requiredKinds);
    EXPECT_EQ(IsShown(*list, "Requires"), !requiredKinds.empty());
    WaitUntilOpen();
    Close(*list);
  }
}
