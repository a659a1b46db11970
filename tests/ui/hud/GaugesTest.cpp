// Gauges that need no cars: they show values that the tests provide.
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/profile/UserData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/TakedownEvent.h"
#include "tests/ui/hud/Gauges.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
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
  constexpr float anHour = 3600;  // the timer doesn't show hours
  for (auto [time, text] : {std::pair{83.456f, "01:23:45"}, {anHour + 1.5f, "00:01:50"}, {754.f, "12:34:00"}, {-3.f, "00:00:00"}}) {
    timer->ValueProvider = [time = time] { return time; };
    Frames(2);
    EXPECT_EQ(Shown(timer), text);
  }
}

// A timer that counts down, and warns during the last ten seconds.
struct Countdowns : Gauges {
  const Ref<HUDWarningSignaler> signaler = screen->Add<HUDWarningSignaler>();
  const Ref<HUDTimer> timer = Create<HUDTimer>("Timer");
  float left = 10.01f;  // s

  Countdowns() {
    timer->Initialize();
    timer->SetWarningValue(10);
    timer->ValueProvider = [&] { return left; };
    Frames(2);
  }
};

TEST_F(Countdowns, WarnUntilTimeIsAddedAndThenCountUp) {
  EXPECT_FALSE(signaler->IsSignalling());
  left = 3;
  Frames(2);
  EXPECT_TRUE(signaler->IsSignalling());
  left = 7.9f;
  SendHudEvent(HudEvent::countdownTimeExtend, 5);
  EXPECT_FALSE(signaler->IsSignalling());
  // The timer counts from the time before the extension, 2.9 s, to the real time, by a second with each update.
  std::string seen;
  for (int i = 0; i < 6; ++i) {
    Frames();
    seen += Gauges::Text(timer, "ValueSec");
  }
  EXPECT_EQ(seen, "03:04:05:06:07:07:");
}

TEST_F(Countdowns, ShowHowMuchTimeIsAdded) {
  const Ref<SceneObject> plus = timer->object->FindDescendant("TimeExtensionText");
  SendHudEvent(HudEvent::countdownTimeExtend, 5);
  Play(.5);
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

TEST_F(Countdowns, TickOncePerSecondNearTheirEnd) {
  KovraAudio::AudioManager::Initialize();
  left = 8.9f;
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
  Ref<HUDTimer> timer = Create<HUDTimer>("TimerSmall");
  const auto onScreen = [&](const char* name) {
    const RectTransform& part = RectOf(*timer->object->FindDescendant(name));
    return Box{part.ToScreen()(part.Rect().min), part.ToScreen()(part.Rect().max)};
  };
  for (auto [width, height] : {std::pair{1080, 1920}, {1920, 1080}}) {
    Screen::SetDeviceSize(width, height);
    Frames(2);
    const Box clock = onScreen("ValueContainer"), added = onScreen("TimeExtensionText");
    EXPECT_LE(added.max.x, clock.max.x + 1) << "the text leaves the screen, since this timer stands at the right edge";
    EXPECT_LE(added.max.y, clock.min.y + 1);
  }
}

// The gauge of a player at position 3 of 8.
struct RacePositions : Gauges {
  const Ref<HUDRacePosition> gauge = Create<HUDRacePosition>("RacePosition");

  RacePositions() {
    gauge->Initialize();
    SendPosition(3);
    Frames();
  }
  static void SendPosition(int position) { SendHudEvent(HudEvent::racePositionsUpdate, 0, std::array{position, 8}); }
  std::string Shown() const { return Text(gauge, "ScoreText"); }
  void AwaitChange() {  // waits until the next interval shows the new position
    const std::string oldPosition = Shown();
    for (int i = 0; i < 15 && Shown() == oldPosition; ++i) Frames();
  }
};

TEST_F(RacePositions, ChangeAtIntervals) {
  EXPECT_EQ(Shown() + Text(gauge, "TargetText"), "0308");
  SendPosition(4);
  SendPosition(2);
  Frames();
  EXPECT_EQ(Shown(), "03") << "a change is shown at once";
  Play(.3);
  EXPECT_EQ(Shown(), "02");
}

TEST_F(RacePositions, PunchWhenGained) {
  SendPosition(2);
  AwaitChange();
  EXPECT_GT(Scale(gauge, "Value"), 1.02f);
  Play(.5);
  SendPosition(4);
  AwaitChange();
  EXPECT_EQ(Shown(), "04");
  EXPECT_EQ(Scale(gauge, "Value"), 1);
}

TEST_F(Gauges, DistancesAreInThePlayersUnitAndLanguage) {
  using enum DCopy::eLanguage;
  const struct {
    DCopy::eLanguage language;
    bool isMetric;
    float meters;
    const char* text;
  } cases[] = {
      {.language = en, .isMetric = true, .meters = 1234.7f, .text = "1.23km"},
      {.language = en, .isMetric = true, .meters = 1010, .text = "1.01km"},  // 1.01 as a float is 1.00999…
      {.language = en, .isMetric = false, .meters = 1234.7f, .text = "0.76mi"},
      {.language = de, .isMetric = true, .meters = 1234.7f, .text = "1,23km"},
  };
  for (const auto& [language, isMetric, meters, text] : cases) {
    DCopy::SetLanguage(language);
    UserSettingsData::SetMetricUnits(isMetric);
    Ref<HUDDistance> distance = Create<HUDDistance>("Distance");
    distance->Initialize();
    SendHudEvent(HudEvent::increasedProgress, meters);
    EXPECT_EQ(Text(distance, "Left") + Text(distance, "Right") + Text(distance, "Unit"), text);
  }
}

// The progress through the race.
struct ProgressCounters : Gauges {
  const Ref<HUDProgressCounter> progress = Create<HUDProgressCounter>("Progress");

  ProgressCounters() { progress->Initialize(); }
  std::string TextFor(float value) {
    progress->UpdateValue(value);
    return Text(progress, "ValueText");
  }
};

TEST_F(ProgressCounters, RoundUp) {
  EXPECT_EQ(TextFor(.004f), "01%");
  EXPECT_EQ(TextFor(1), "100%");
}

TEST_F(ProgressCounters, BeginAtZeroInTheMiddleOfTheTrack) {
  progress->AddOffset();
  EXPECT_EQ(TextFor(.2f), "00%");
  EXPECT_EQ(TextFor(.6f), "50%");
  EXPECT_EQ(TextFor(1), "100%");
}

TEST_F(ProgressCounters, ReachTheirEndFromAnyStart) {
  for (int start = 2; start < 100; ++start) {
    progress->Initialize();
    progress->AddOffset();
    TextFor(float(start) / 100);
    EXPECT_EQ(TextFor(1), "100%") << "from " << start << " %";
  }
}

// The points of a takedown, which fly to the score.
struct TakedownPoints : Gauges {
  const Ref<HUDTakedownScore> score = Create<HUDTakedownScore>("TakedownScore");
  const Ref<HUDTakedownInfo> info = Create<HUDTakedownInfo>("TakedownInfo");
  bool haveLanded = false;

  TakedownPoints() { score->Initialize(); }
  void Show(int points) {
    TakedownEvent takedown;
    takedown.BasePoints = points;
    for (Row<DTakedown> style : Data_Gameplay::Takedowns().ToArray()) takedown.TakedownStyles.push_back({.Type = style});
    info->Play(takedown, score->ScoreRectTransform(), Callback<>(score.Get(), [&] {
      haveLanded = true;
      score->TriggerScoreUpdate();
    }));
  }
};

// Many points count up for .7 s, stay for .3 s, and fly for .35 s.
TEST_F(TakedownPoints, CountUpAndFlyToTheScore) {
  LevelGoalCheck::EndlessTakedownScore = 1250;
  Show(1250);
  EXPECT_EQ(Text(info, "TypesText").find(Data_Gameplay::Takedowns().standard()->Name()), std::string::npos)
      << "the usual kind of takedown is mentioned";
  Play(.72);
  EXPECT_EQ(Text(info, "PointsText"), "+1,250");
  Play(.56);  // 1.28 s in total
  EXPECT_FALSE(haveLanded);
  Play(.14);  // 1.42 s
  EXPECT_TRUE(haveLanded);
  EXPECT_NE(Text(score, "ScoreText"), "1,250") << "the score is still counting";
  Play(1.1);
  EXPECT_EQ(Text(score, "ScoreText"), "1,250");
}

// The panel takes .35 s to appear. A few points then stay for .3 s and fly for .35 s, like many points.
TEST_F(TakedownPoints, FlySoonerIfThereAreFew) {
  Show(10);
  Play(.94);
  EXPECT_FALSE(haveLanded);
  Play(.14);
  EXPECT_TRUE(haveLanded);
}

TEST_F(TakedownPoints, DoNotFlyIfThereAreNone) {
  Show(0);
  Play(2);
  EXPECT_FALSE(haveLanded);
}

TEST_F(Gauges, StreakPointsStayBesideTheirDialInBothOrientations) {
  screen->Add<ResponsiveOrientationTrigger>();
  const Ref<HUDTakedownInfo> info =
      Templates::Make("hud/FuryMode", screen)->Get<HUDTakedownInfo>(Scope::Descendants, Inactive::Include);
  TakedownEvent takedown;
  takedown.StreakCount = 3;
  for (bool isUpright : {true, false}) {
    Screen::SetDeviceSize(isUpright ? 1080 : 1920, isUpright ? 1920 : 1080);
    Frames(2);
    const Vector2 place = info->rect.AnchoredPosition();
    info->Play(takedown);
    EXPECT_EQ(info->rect.AnchoredPosition(), place) << "upright: " << isUpright;
  }
}

TEST_F(Gauges, CashThatIsWonWhileCountingIsAdded) {
  Ref<HUDCashBonusDevice> cash = Create<HUDCashBonusDevice>("CashBonus");
  const auto shown = [&] { return std::stoi(Text(cash, "ValueText")); };  // "+100"
  cash->Play(0);
  EXPECT_FALSE(cash->object->Child("Container")->IsActive());
  cash->Play(100);
  Play(.4);
  const int counted = shown();
  EXPECT_THAT(counted, testing::AllOf(testing::Gt(0), testing::Lt(100)));
  cash->Play(50);
  EXPECT_EQ(shown(), counted) << "the count begins again";
  Play(1.2);
  EXPECT_EQ(shown(), 150);
  cash->Play(20);
  Play(1.2);
  EXPECT_EQ(shown(), 20) << "the earlier cash is counted again";
  Play(2.5);
  EXPECT_FALSE(cash->object->Child("Container")->IsActive());
}
