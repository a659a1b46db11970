#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "tests/ui/hud/Gauges.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "ui/hud/FilmOverlay.h"
#include "ui/hud/HUDWarningSignaler.h"
#include "ui/hud/gauges/HUDCashBonusDevice.h"
#include "ui/hud/gauges/HUDDistance.h"
#include "ui/hud/gauges/HUDProgressCounter.h"
#include "ui/hud/gauges/HUDRacePosition.h"
#include "ui/hud/gauges/HUDTakedownInfo.h"
#include "ui/hud/gauges/HUDTakedownScore.h"
#include "ui/hud/gauges/HUDTimer.h"

using namespace engine;
using namespace world;
using namespace UI;
using HudEvent = HUD_EVENT_TYPE;

static std::string Shown(Ref<HUDTimer> timer) {
  return Gauges::Text(timer, "ValueMin") + Gauges::Text(timer, "ValueSec") + Gauges::Text(timer, "ValueCent");
}

TEST_F(Gauges, ATimerShowsMinutesSecondsAndHundredths) {
  Ref<HUDTimer> timer = Create<HUDTimer>("Timer");
  timer->Initialize();
  for (auto [time, text] : {std::pair{83.456f, "01:23:45"}, {3601.5f, "00:01:50"}, {754.f, "12:34:00"}, {-3.f, "00:00:00"}}) {
    timer->ValueProvider = [time = time] { return time; };
    Frames(2);
    EXPECT_EQ(Shown(timer), text);
  }
}

TEST_F(Gauges, ATimerWarnsUntilTimeIsAddedAndThenCountsUp) {
  Ref<HUDWarningSignaler> signaler = screen->Add<HUDWarningSignaler>();
  Ref<HUDTimer> timer = Create<HUDTimer>("Timer");
  float left = 10.01f;
  timer->Initialize();
  timer->SetWarningValue(10);
  timer->ValueProvider = [&] { return left; };
  Frames(2);
  EXPECT_FALSE(signaler->IsSignalling());
  left = 3;
  Frames(2);
  EXPECT_TRUE(signaler->IsSignalling());
  left = 7.9f;
  SendHudEvent(HudEvent::countdownTimeExtend, 5);
  EXPECT_FALSE(signaler->IsSignalling());
  std::string seen;
  for (int i = 0; i < 6; ++i) {
    Frames();
    seen += Gauges::Text(timer, "ValueSec");
  }
  EXPECT_EQ(seen, "03:04:05:06:07:07:");
  Play(.4);
  Ref<SceneObject> plus = timer->object->FindDescendant("TimeExtensionText");
  EXPECT_EQ(Gauges::Text(timer, "TimeExtensionText"), "+5S");
  SendHudEvent(HudEvent::timeAdded, 2);
  Play(.4);
  EXPECT_EQ(Gauges::Text(timer, "TimeExtensionText"), "+7S");  // both
  Play(1);
  EXPECT_FALSE(plus->IsActive());
  timer->SetShowTimeExtensions(false);
  SendHudEvent(HudEvent::timeAdded, 2);
  Frames(2);
  EXPECT_FALSE(plus->IsActive());
}

TEST_F(Gauges, ATimerTicksOncePerSecondNearItsEnd) {
  KovraAudio::AudioManager::Initialize();
  Ref<HUDTimer> timer = Create<HUDTimer>("Timer");
  float left = 8.9f;
  timer->Initialize();
  timer->SetWarningValue(10);
  timer->ValueProvider = [&] { return left; };
  const auto tick = Data_Audio::sounds().UIGameTimerCount();
  Frames(2);
  for (const auto& [now, ticks] : {std::pair{8.5f, false}, {8.1f, false}, {7.9f, true}, {7.7f, false}, {6.9f, true}}) {
    tick->Stop();
    left = now;
    Frames(2);
    EXPECT_EQ(tick->IsPlaying(), ticks) << now;
  }
}

TEST_F(Gauges, AddedTimeIsShownBelowTheSmallTimer) {
  Ref<HUDTimer> timer = Create<HUDTimer>("TimerSmall");  // it stands at the screen's right edge
  const auto onScreen = [&](const char* name) {
    const RectTransform& it = RectOf(*timer->object->FindDescendant(name));
    return Box{it.ToScreen()(it.Rect().min), it.ToScreen()(it.Rect().max)};
  };
  for (auto [width, height] : {std::pair{1080, 1920}, {1920, 1080}}) {
    Screen::SetSize(width, height);
    Frames(2);
    const Box clock = onScreen("ValueContainer"), added = onScreen("TimeExtensionText");
    EXPECT_LE(added.max.x, clock.max.x + 1);
    EXPECT_LE(added.max.y, clock.min.y + 1);
  }
}

TEST_F(Gauges, ThePositionPunchesWhenGainedAndUpdatesAtIntervals) {
  Ref<HUDRacePosition> position = Create<HUDRacePosition>("RacePosition");
  auto sendPosition = [](int place) { SendHudEvent(HudEvent::racePositionsUpdate, 0, std::array{place, 8}); };
  position->Initialize();
  sendPosition(3);
  EXPECT_EQ(Text(position, "ScoreText") + Text(position, "TargetText"), "0308");
  Play(.5);  // so that both changes fall into one interval
  sendPosition(4);
  sendPosition(2);
  Frames();
  EXPECT_EQ(Text(position, "ScoreText"), "03");
  for (int i = 0; i < 15 && Text(position, "ScoreText") == "03"; ++i) Frames();
  EXPECT_EQ(Text(position, "ScoreText"), "02");
  EXPECT_GT(Scale(position, "Value"), 1.02f);
  Play(.5);
  sendPosition(4);
  Play(.3);
  EXPECT_EQ(Text(position, "ScoreText"), "04");
  EXPECT_EQ(Scale(position, "Value"), 1);
}

TEST_F(Gauges, DistancesAreInThePlayersUnitAndLanguage) {
  using enum DCopy::eLanguage;
  for (auto [language, metric, text] : {std::tuple{en, true, "1.23km"}, {en, false, "0.76mi"}, {de, true, "1,23km"}}) {
    DCopy::SetLanguage(language);
    UserSettingsData::SetMetricUnits(metric);
    Ref<HUDDistance> distance = Create<HUDDistance>("Distance");
    distance->Initialize();
    SendHudEvent(HudEvent::increasedProgress, 1234.7f);
    EXPECT_EQ(Text(distance, "Left") + Text(distance, "Right") + Text(distance, "Unit"), text);
  }
}

TEST_F(Gauges, ProgressCanStartInTheMiddleOfTheTrack) {
  Ref<HUDProgressCounter> progress = Create<HUDProgressCounter>("Progress");
  progress->Initialize();
  auto show = [&](float value) {
    progress->UpdateValue(value);
    return Text(progress, "ValueText");
  };
  EXPECT_EQ(show(.004f), "01%");
  EXPECT_EQ(show(1), "100%");
  progress = Create<HUDProgressCounter>("Progress");
  progress->Initialize();
  progress->AddOffset();
  EXPECT_EQ(show(.2f), "00%");
  EXPECT_EQ(show(.6f), "50%");
  EXPECT_EQ(show(1), "100%");
}

TEST_F(Gauges, PointsOfATakedownCountUpAndFlyToTheScore) {
  Ref<HUDTakedownScore> score = Create<HUDTakedownScore>("TakedownScore");
  Ref<HUDTakedownInfo> info = Create<HUDTakedownInfo>("TakedownInfo");
  score->Initialize();
  TakedownEvent takedown;
  takedown.BasePoints = 1250;
  for (Row<DTakedown> style : Data_Gameplay::Takedowns().ToArray()) takedown.TakedownStyles.push_back({style, 10, 0});
  LevelGoalCheck::EndlessTakedownScore = 1250;
  bool landed = false;
  const Callback<> land(score.Get(), [&] {
    landed = true;
    score->TriggerScoreUpdate();
  });
  info->Play(takedown, score->ScoreRectTransform(), land);
  EXPECT_EQ(Text(info, "TypesText").find(Data_Gameplay::Takedowns().standard()->Name()), std::string::npos);
  Play(.72);
  EXPECT_EQ(Text(info, "PointsText"), "+1,250");
  Play(.56);
  EXPECT_FALSE(landed);
  Play(.14);
  EXPECT_TRUE(landed);
  EXPECT_NE(Text(score, "ScoreText"), "1,250");  // still counting
  Play(1.1);
  EXPECT_EQ(Text(score, "ScoreText"), "1,250");

  landed = false;
  takedown.BasePoints = 10;
  info->Play(takedown, score->ScoreRectTransform(), land);
  Play(.94);
  EXPECT_FALSE(landed);
  Play(.14);
  EXPECT_TRUE(landed);
  landed = false;
  takedown.BasePoints = 0;
  info->Play(takedown, score->ScoreRectTransform(), land);
  Play(2);
  EXPECT_FALSE(landed);
}

TEST_F(Gauges, StreakPointsStayBesideTheirDialInBothOrientations) {
  screen->Add<ResponsiveOrientationTrigger>();
  const Ref<HUDTakedownInfo> info =
      Templates::Make("hud/FuryMode", screen)->Get<HUDTakedownInfo>(Scope::Descendants, Inactive::Include);
  TakedownEvent takedown;
  takedown.StreakCount = 3;
  for (bool isUpright : {true, false}) {
    Screen::SetSize(isUpright ? 1080 : 1920, isUpright ? 1920 : 1080);
    Frames(2);
    const Vector2 place = info->rect.AnchoredPosition();
    info->Play(takedown);
    EXPECT_EQ(info->rect.AnchoredPosition(), place) << "upright: " << isUpright;
  }
}

TEST_F(Gauges, CashThatIsWonWhileCountingIsAdded) {
  Ref<HUDCashBonusDevice> cash = Create<HUDCashBonusDevice>("CashBonus");
  auto shown = [&] { return Text(cash, "ValueText"); };
  cash->Play(0);
  EXPECT_FALSE(cash->object->Child("Container")->IsActive());
  cash->Play(100);
  while (shown() != "+42") Frames(1, .031);
  cash->Play(50);
  EXPECT_EQ(shown(), "+0");
  Frames(1, .031);
  EXPECT_EQ(shown(), "+46");
  Frames(40, .031);
  EXPECT_EQ(shown(), "+150");
  cash->Play(20);
  Frames(60, .031);
  EXPECT_EQ(shown(), "+20");
  Play(2.5);
  EXPECT_FALSE(cash->object->Child("Container")->IsActive());
}

TEST_F(Gauges, FilmsHaveBlackBarsHoweverFastTheRaceHasLoaded) {
  for (float wait : {0.f, .2f, 1.f}) {
    const Ref<FilmOverlay> film = Create<FilmOverlay>("Film");
    const auto sendPosition = [](ENGINESTATE from, ENGINESTATE to) { GameEvents::EngineStateChanged(EngineStateEvent{from, to}); };
    const auto bar = [&](const char* name) {
      return film->object->FindDescendant(name)->Get<RectTransform>()->AnchoredPosition().y;
    };
    const float top = bar("topBar"), bottom = bar("bottomBar");
    sendPosition(ENGINESTATE::loading, ENGINESTATE::starting);
    if (wait) Play(wait);
    sendPosition(ENGINESTATE::starting, ENGINESTATE::cinematic);
    Play(1);
    EXPECT_TRUE(film->object->FindDescendant("topBar")->IsActive());
    EXPECT_EQ(bar("topBar"), top);
    EXPECT_EQ(bar("bottomBar"), bottom);
    sendPosition(ENGINESTATE::cinematic, ENGINESTATE::running);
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
  std::string says;
  for (auto& label : title->All<TextLabel>(Scope::Descendants)) says += label->Text() + "|";
  EXPECT_EQ(says, "1. DANGER ZONE|Escape through the L.A. River|");
  KovraEngine::CinematicCutscene::CinematicOverlayRequest(tapToDrop);
  Play(1);
  EXPECT_FALSE(title->IsActive());
}
