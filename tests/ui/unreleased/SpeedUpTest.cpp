/*
 * Gives a speed-up offer an end time two hours away, then one hour, then one second, and checks
 * that its gold price falls, that a tap on its button reports a purchase, and that the offer
 * reports its end once the time is over. The callbacks append words to one string, so comparing it
 * checks which of them ran and in which order.
 */
#include "core/UnbiasedTime.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/unreleased/SpeedUpModule.h"

using namespace engine;
using namespace world;

TEST_F(Interface, TheGoldPriceToEndAWaitFallsWithTheRemainingTime) {
  // Pretends that the server has sent its time, without which timers don't run.
  Clock::SetUtcTicks(Clock::UnixEpoch);
  UnbiasedTime::HasSyncedServerTime = true;

  auto offer = Templates::Make("garage/SpeedUpModule", screens->Canvas()->object)->Get<SpeedUpModule>();
  std::string events;  // the callbacks that have run
  const auto record = [&](const char* event) { return Callback<>(offer.Get(), [&events, event] { events += event; }); };
  const SpeedUpModule::Callbacks callbacks{
      .OnWatchedVideo = record("video "), .OnSpeedupWithGoldPressed = record("gold "), .OnClosed = record("over ")};

  constexpr int64_t hour = 3600 * Clock::TicksPerSecond;
  offer->SetData(UnbiasedTime::Now() + 2 * hour, callbacks);
  offer->SetVisible(true, Transition::Instant);
  Play(1);
  EXPECT_EQ(offer->CurrentCost(), 20);  // according to the prices in common/Settings.tsv
  EXPECT_EQ(offer->object->FindDescendant("TxtCost")->Get<TextLabel>()->Text(), "20");
  offer->SetData(UnbiasedTime::Now() + hour, callbacks);
  Play(1);
  EXPECT_LT(offer->CurrentCost(), 20);
  const RectTransform& button = RectOf(*offer->object->FindDescendant("BtnSpeedUp"));
  Tap(button.ToScreen()(button.Rect().Center()));
  EXPECT_EQ(events, "gold ");

  // The string still holds the earlier word, so the expected text also shows that the end of the
  // wait reports no second purchase.
  offer->SetData(UnbiasedTime::Now() + Clock::TicksPerSecond, callbacks);
  Play(2);
  EXPECT_EQ(events, "gold over ");
}
