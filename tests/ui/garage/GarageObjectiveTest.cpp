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

// The list of cars for a race, headed by the race's objective. A strip with an arrow collapses and expands the objective.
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
  for (const Vector2& size : {portraitScreen, landscapeScreen}) {
    SCOPED_TRACE(size == portraitScreen ? "portrait" : "landscape");
    OpenList(size);
    const Vector2 expandedPosition = StripPosition();
    const float expandedAngle = Part("Arrow").Angle();
    EXPECT_EQ(CharacterAlpha(), 1);

    TapOnStrip();
    const Vector2 hiddenSize = RectOf(*objective).Size() - Part("Strip").Size();
    const float hiddenLength = size == portraitScreen ? hiddenSize.y : hiddenSize.x;
    EXPECT_EQ(CharacterAlpha(), 0);
    EXPECT_NEAR(Distance(StripPosition(), expandedPosition), hiddenLength, 3) << "more than the strip is left";
    EXPECT_NEAR(std::abs(DeltaAngle(Part("Arrow").Angle(), expandedAngle)), 180, 1);
    Close(*list);
  }
}

TEST_F(RaceObjective, TheStripStaysWhileTheCarsScrollAndExpandsItAgain) {
  for (const Vector2& size : {portraitScreen, landscapeScreen}) {
    SCOPED_TRACE(size == portraitScreen ? "portrait" : "landscape");
    OpenList(size);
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

TEST_F(RaceObjective, AChallengeShowsWhichCarsItRequires) {
  UserProgressData& progress = Storage::User().ProgressData();
  const Row<DGameMode> mode = Data_Gameplay::Challenges().Daily_Distance();
  progress.currentGameMode = mode;
  const auto challenge = MakeShared<ChallengeInfo>(mode);
  progress.AddEventInfo(challenge);
  // A name is red if the player has no such car.
  const struct {
    const char* restrictions;
    std::string expected;
  } cases[] = {
      {.restrictions = "{}", .expected = ""},
      // At most two types are named, and no rarities beside types.
      {.restrictions = R"({"carTypes": ["Street", "Hyper", "Sport"], "carRarities": ["Rare"]})",
          .expected = "Street, Hyper (red), "},
      // Without types, the rarities are named.
      {.restrictions = R"({"carRarities": ["Common", "Legendary"]})", .expected = "Common, Legendary (red), "},
  };
  for (const auto& [restrictions, expected] : cases) {
    // The base's function, since ChallengeInfo expects these data within "currentRound".
    challenge->LiveEventInfo::ParseServerData(Value::Map{{"restrictions", Value::List{ReadJson(restrictions)}}});
    const auto popup = OpenGrid();
    std::string shownKinds;
    for (auto& panel : popup->object->All<CarTypePanel>(Scope::Descendants)) {
      const Ref<TextLabel> label = panel->object->Get<TextLabel>(Scope::Descendants);
      shownKinds += label->Text() + (label->GetColor() == UIColors::Font_Red ? " (red), " : ", ");
    }
    EXPECT_EQ(shownKinds, expected);
    EXPECT_EQ(IsShown(*popup, "Requires"), !expected.empty());
    Play(.4);
    Close(*popup);
  }
}
