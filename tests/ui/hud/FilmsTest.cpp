// What is shown above the films of a race: bars and texts.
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

// A tap shows the next card; a tap on the last one starts the race.
TEST(RaceFilms, TheFinalHuntIsIntroducedByCards) {
  float timeWithoutTaps = 0;
  for (const bool taps : {false, true}) {
    Reset();
    SheetRace sheetRace(SheetRace::Named("Boss_ChopperEscape_03"));
    sheetRace.row.gameMode = DMission::GetMission("BOSS_05");
    Storage::User().ProgressData().currentRace = Row<DRace>(&sheetRace.row);
    Storage::User().ProgressData().currentMission = MakeShared<MissionData>(1, DMission::GetMission("BOSS_05"), 1, 0.f);
    ASSERT_TRUE(sheetRace.Start());
    std::vector<std::string> shownCards;
    float time = 0;
    for (; sheetRace.race->EngineState() != ENGINESTATE::running && time < 40; time += .02f) {
      Frames();
      const Ref<IntroUi> cards = SceneObject::FindInScenes<IntroUi>();
      if (!cards) continue;
      for (auto& label : cards->object->All<TextLabel>(Scope::Descendants))
        if (label->object->Get<CanvasGroup>()->Alpha() == 1 && (shownCards.empty() || shownCards.back() != label->Text())) {
          shownCards.push_back(label->Text());
          if (taps) cards->object->Child("button")->Get<KovraButton>()->onClick();
        }
    }
    EXPECT_THAT(shownCards, testing::ElementsAre("SPECIAL OPS", "Car vs. Chopper showdown", "SURVIVE TO THE END"));
    EXPECT_FALSE(SceneObject::FindInScenes<IntroUi>());
    if (taps) EXPECT_LT(time, timeWithoutTaps - 4);
    else timeWithoutTaps = time;
  }
}

TEST_F(Gauges, FilmsHaveBlackBarsHoweverFastTheRaceHasLoaded) {
  for (float wait : {0.f, .2f, 1.f}) {
    const Ref<FilmOverlay> film = Create<FilmOverlay>("Film");
    const auto changeState = [](ENGINESTATE from, ENGINESTATE to) { GameEvents::EngineStateChanged(EngineStateEvent{from, to}); };
    const auto bar = [&](const char* name) {
      return film->object->FindDescendant(name)->Get<RectTransform>()->AnchoredPosition().y;
    };
    const float top = bar("topBar"), bottom = bar("bottomBar");
    changeState(ENGINESTATE::loading, ENGINESTATE::starting);
    if (wait) Play(wait);
    changeState(ENGINESTATE::starting, ENGINESTATE::cinematic);
    Play(1);
    EXPECT_TRUE(film->object->FindDescendant("topBar")->IsActive());
    EXPECT_EQ(bar("topBar"), top);
    EXPECT_EQ(bar("bottomBar"), bottom);
    changeState(ENGINESTATE::cinematic, ENGINESTATE::running);
    Play(1);
    EXPECT_FALSE(film->object->FindDescendant("topBar")->IsActive());
    film->object->Destroy();
    Frames();
  }
}

TEST_F(Gauges, TheLastFilmHasBlackBarsWhoeverWins) {
  for (const ENGINESTATE end : {ENGINESTATE::wonLevel, ENGINESTATE::lostLevel}) {
    const Ref<FilmOverlay> film = Create<FilmOverlay>("Film");
    GameEvents::EngineStateChanged(EngineStateEvent{ENGINESTATE::running, end});
    Play(1);
    EXPECT_TRUE(film->object->FindDescendant("topBar")->IsActive());
    film->object->Destroy();
    Frames();
  }
}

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
