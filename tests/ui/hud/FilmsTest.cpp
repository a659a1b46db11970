// What is shown above the films of a race: black bars, its title, and the cards that introduce the final hunt.
#include "engine/interface/Graphics.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "tests/race/SheetRace.h"
#include "tests/ui/hud/Gauges.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/hud/FilmOverlay.h"
#include "ui/hud/IntroUi.h"

using namespace engine;
using namespace world;
using namespace UI;

// ---- the cards of the final hunt

// The race of a mission whose intro shows three cards with texts, one after another.
struct FinalHunt : SheetRace {
  FinalHunt() : SheetRace(SheetRace::Named("Boss_ChopperEscape_03")) {
    const Row<DMission> mission = DMission::GetMission("BOSS_05");
    row.gameMode = mission;
    UserProgressData& progress = Storage::User().ProgressData();
    progress.currentRace = Row<DRace>(&row);
    progress.currentMission = MakeShared<MissionData>(/*slot=*/1, mission, /*seed=*/1, /*difficulty=*/0.f);
  }
};

// Returns the text of the card that has faded in completely, or "".
static std::string VisibleCard(const IntroUi& intro) {
  for (auto& label : intro.object->All<TextLabel>(Scope::Descendants))
    if (label->object->Get<CanvasGroup>()->Alpha() == 1) return label->Text();
  return "";
}

struct SeenIntro {
  std::vector<std::string> cards;
  float duration = 0;  // s until the race begins
};

enum class Viewer { Waits, TapsEachCard };

static SeenIntro WatchIntro(Viewer viewer) {
  Reset();  // the test watches the intro twice, and each time needs a new game
  FinalHunt hunt;
  EXPECT_TRUE(hunt.StartWithIntro());
  SeenIntro seen;
  constexpr float maxDuration = 40;  // s
  const auto hasBegun = [&] { return hunt.race->EngineState() == ENGINESTATE::running; };
  for (; !hasBegun() && seen.duration < maxDuration; seen.duration += float(frameTime)) {
    Frames();
    const Ref<IntroUi> intro = SceneObject::FindInScenes<IntroUi>();
    const std::string card = intro ? VisibleCard(*intro) : "";
    const bool isNew = !card.empty() && (seen.cards.empty() || seen.cards.back() != card);
    if (!isNew) continue;
    seen.cards.push_back(card);
    if (viewer == Viewer::TapsEachCard) intro->object->Child("button")->Get<KovraButton>()->onClick();
  }
  EXPECT_FALSE(SceneObject::FindInScenes<IntroUi>()) << "a card stays after the intro";
  return seen;
}

TEST(RaceFilms, TapsShortenTheCardsOfTheFinalHunt) {
  const SeenIntro watched = WatchIntro(Viewer::Waits);
  const SeenIntro tapped = WatchIntro(Viewer::TapsEachCard);
  EXPECT_THAT(watched.cards, testing::ElementsAre("SPECIAL OPS", "Car vs. Chopper showdown", "SURVIVE TO THE END"));
  EXPECT_EQ(tapped.cards, watched.cards);
  constexpr float minSavedTime = 4;  // s, of the 6.6 s that the three cards take without taps
  EXPECT_LT(tapped.duration, watched.duration - minSavedTime);
}

// ---- the black bars

struct BlackBars : Gauges {
  const Ref<FilmOverlay> film = Create<FilmOverlay>("Film");
  const RectTransform& top = RectOf(*Part(film, "topBar"));
  const RectTransform& bottom = RectOf(*Part(film, "bottomBar"));
  ENGINESTATE state = ENGINESTATE::loading;

  // Brings the race into its next state, which then lasts for this time in s.
  void Enter(ENGINESTATE next, float duration = 1) {
    GameEvents::EngineStateChanged({.oldState = std::exchange(state, next), .newState = next});
    Play(duration);
  }
  bool AreShown() const { return top.object->IsActive(); }
};

TEST_F(BlackBars, SurroundAFilmAfterAnyLoadingTime) {
  const Vector2 closedTop = top.AnchoredPosition();
  const Vector2 closedBottom = bottom.AnchoredPosition();
  for (const float loadingTime : {0.f, .2f, 1.f}) {  // s
    Enter(ENGINESTATE::starting, loadingTime);
    Enter(ENGINESTATE::cinematic);
    EXPECT_TRUE(AreShown());
    EXPECT_EQ(top.AnchoredPosition(), closedTop);
    EXPECT_EQ(bottom.AnchoredPosition(), closedBottom);
    Enter(ENGINESTATE::running);
    EXPECT_FALSE(AreShown());
  }
}

TEST_F(BlackBars, SurroundTheLastFilmOfWonAndLostRaces) {
  for (const ENGINESTATE end : {ENGINESTATE::wonLevel, ENGINESTATE::lostLevel}) {
    Enter(ENGINESTATE::running);
    EXPECT_FALSE(AreShown());
    Enter(end);
    EXPECT_TRUE(AreShown());
  }
}

// ---- the title

// In the film with which the game opens, a tap lets a helicopter drop the car.
TEST_F(Gauges, TheTitleOfAFilmHidesForTheTapToDropHint) {
  using KovraEngine::CinematicCutscene;
  using enum KovraEngine::cinematicOverlayRequestType;
  constexpr auto raceTitle = elSegundoIntroTitle;  // requested by all intros, not only by that of El Segundo
  const Ref<FilmOverlay> film = Create<FilmOverlay>("Film");
  Storage::User().ProgressData().currentRace = Data_Gameplay::TrainingRaces().Training_L2Drive();

  CinematicCutscene::CinematicOverlayRequest(raceTitle);
  Play(.5);
  EXPECT_TRUE(Part(film, "title")->IsActive());
  EXPECT_EQ(Text(film, "titleText"), "1. DANGER ZONE");
  EXPECT_EQ(Text(film, "subText"), "Escape through the L.A. River");

  CinematicCutscene::CinematicOverlayRequest(tapToDrop);
  Play(1);
  EXPECT_FALSE(Part(film, "title")->IsActive());
}
