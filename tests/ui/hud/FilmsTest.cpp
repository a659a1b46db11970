// The bars and texts that are shown above the cinematics of a race.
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

// What a player has seen of the intro to the final hunt, whose texts appear on cards, one after another.
struct SeenIntro {
  std::vector<std::string> cards;
  float duration = 0;  // s until the race begins
};

// taps: the player taps each card, to see the next one sooner
static SeenIntro WatchFinalHunt(bool taps) {
  Reset();  // the test watches two races, and each needs a new game
  SheetRace sheetRace(SheetRace::Named("Boss_ChopperEscape_03"));
  const auto mission = DMission::GetMission("BOSS_05");  // the mission of this race
  sheetRace.row.gameMode = mission;
  Storage::User().ProgressData().currentRace = Row<DRace>(&sheetRace.row);
  Storage::User().ProgressData().currentMission = MakeShared<MissionData>(/*slot=*/1, mission, /*seed=*/1, /*difficulty=*/0.f);
  SeenIntro seen;
  if (!sheetRace.StartWithIntro()) return seen;
  for (; sheetRace.race->EngineState() != ENGINESTATE::running && seen.duration < 40; seen.duration += float(frameTime)) {
    Frames();
    const Ref<IntroUi> intro = SceneObject::FindInScenes<IntroUi>();
    if (!intro) continue;
    // A card counts as seen once it is fully visible.
    for (auto& label : intro->object->All<TextLabel>(Scope::Descendants)) {
      const bool hasFadedIn = label->object->Get<CanvasGroup>()->Alpha() == 1;
      const bool isKnown = !seen.cards.empty() && seen.cards.back() == label->Text();
      if (!hasFadedIn || isKnown) continue;
      seen.cards.push_back(label->Text());
      if (taps) intro->object->Child("button")->Get<KovraButton>()->onClick();
    }
  }
  EXPECT_FALSE(SceneObject::FindInScenes<IntroUi>()) << "a card stays after the intro";
  return seen;
}

TEST(RaceFilms, TapsShortenTheCardsOfTheFinalHunt) {
  const SeenIntro watched = WatchFinalHunt(/*taps=*/false);
  const SeenIntro tapped = WatchFinalHunt(/*taps=*/true);
  EXPECT_THAT(watched.cards, testing::ElementsAre("SPECIAL OPS", "Car vs. Chopper showdown", "SURVIVE TO THE END"));
  EXPECT_EQ(tapped.cards, watched.cards);
  constexpr float minSavedTime = 4;  // s
  EXPECT_LT(tapped.duration, watched.duration - minSavedTime);
}

struct BlackBars : Gauges {
  const Ref<FilmOverlay> film = Create<FilmOverlay>("Film");
  const Ref<RectTransform> top = film->object->FindDescendant("topBar")->Get<RectTransform>();
  const Ref<RectTransform> bottom = film->object->FindDescendant("bottomBar")->Get<RectTransform>();
};

TEST_F(BlackBars, SurroundAFilmAfterAnyLoadingTime) {
  // Positions of the bars while they frame the picture
  const float closedTop = top->AnchoredPosition().y;
  const float closedBottom = bottom->AnchoredPosition().y;
  for (float loadingTime : {0.f, .2f, 1.f}) {
    GameEvents::EngineStateChanged({ENGINESTATE::loading, ENGINESTATE::starting});
    if (loadingTime) Play(loadingTime);
    GameEvents::EngineStateChanged({ENGINESTATE::starting, ENGINESTATE::cinematic});
    Play(1);
    EXPECT_TRUE(top->object->IsActive());
    EXPECT_EQ(top->AnchoredPosition().y, closedTop);
    EXPECT_EQ(bottom->AnchoredPosition().y, closedBottom);
    GameEvents::EngineStateChanged({ENGINESTATE::cinematic, ENGINESTATE::running});
    Play(1);
    EXPECT_FALSE(top->object->IsActive());
  }
}

TEST_F(BlackBars, SurroundTheLastFilmOfWonAndLostRaces) {
  for (const ENGINESTATE end : {ENGINESTATE::wonLevel, ENGINESTATE::lostLevel}) {
    GameEvents::EngineStateChanged({ENGINESTATE::starting, ENGINESTATE::running});
    Play(1);
    EXPECT_FALSE(top->object->IsActive());
    GameEvents::EngineStateChanged({ENGINESTATE::running, end});
    Play(1);
    EXPECT_TRUE(top->object->IsActive());
  }
}

// In the film with which the game opens, a tap lets a helicopter drop the car.
TEST_F(Gauges, TheTitleOfAFilmHidesForTheTapToDropHint) {
  using enum KovraEngine::cinematicOverlayRequestType;
  const Ref<FilmOverlay> film = Create<FilmOverlay>("Film");
  const Ref<SceneObject> title = film->object->Get<RaceTitleBanner>(Scope::Descendants, Inactive::Include)->object;
  Storage::User().ProgressData().currentRace = Data_Gameplay::TrainingRaces().Training_L2Drive();
  KovraEngine::CinematicCutscene::CinematicOverlayRequest(elSegundoIntroTitle);
  Play(.5);
  EXPECT_TRUE(title->IsActive());
  std::string texts;
  for (auto& label : title->All<TextLabel>(Scope::Descendants)) texts += label->Text() + "|";
  EXPECT_EQ(texts, "1. DANGER ZONE|Escape through the L.A. River|");
  KovraEngine::CinematicCutscene::CinematicOverlayRequest(tapToDrop);
  Play(1);
  EXPECT_FALSE(title->IsActive());
}
