#include "game/data/sheets/series/Series.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserProgressData.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/events/EventsTab.h"
#include "toolkit/framework/UIColors.h"
#include "ui/events/RacesItems.h"
#include "ui/events/RacesPopup.h"

using namespace engine;

namespace {

// The Events tab with a series whose loan car the player already has.
struct SeriesTab : EventsTab {
  const Row<DSpecialEvent> series = Data_Series::Series().HeroEscort();

  SeriesTab() {
    AwaitAnswer([&](auto answer) { Info()->SetupSpecialEventCar(answer); });
  }
  Shared<SpecialEventInfo> Info() { return Storage::User().ProgressData().GetSpecialEventInfo(series); }
  void Win(size_t races) {  // of the first chapter
    auto& calls = Data_Common::ServerCalls();
    for (size_t i = 0; i < races; ++i) {
      const std::string car = Info()->Car()->GUID();
      const Value race = AnswerTo(calls.raceStart(), {series->rounds[0]->races[i]->id, car, "L", 1});
      AnswerTo(calls.raceEnd(), {race["raceID"], 1, 3, 1, 60, 1, 0});
    }
    AwaitAnswer([](auto answer) { Storage::User().ProgressData().RefreshLiveEvents(answer); });
  }
  Ref<UI::Popups::RacesPopup> Road() { return popups->GetPopupInstance<UI::Popups::RacesPopup>(UIPopupType::Races); }
  void OpenRoad() {  // as a player does
    tab->SelectEventInCarousel(series->id);
    world::Play(1);
    EventsTab::Press(series->id);
    ASSERT_TRUE(Road());
  }
  template <class T> std::vector<Ref<T>> OnTheRoad() { return Road()->object->All<T>(Scope::Descendants); }
  size_t RacesOpen() {
    return size_t(std::ranges::count_if(
        OnTheRoad<RacesLevelItem>(), [](auto& race) { return !race->object->FindDescendant("LockContainer")->IsActive(); }));
  }
  size_t NumbersLit() {  // numbers on the road that are lit
    return size_t(std::ranges::count_if(OnTheRoad<RacesLevelTab>(), [](auto& tab) {
      return tab->object->FindDescendant("NumberOverlay")->template Get<Graphic>()->GetColor() == UIColors::News_Blue;
    }));
  }
};

TEST_F(SeriesTab, ClaimingTheCaseOfAChapterUnlocksTheNextOne) {
  const size_t races = series->rounds[0]->races.size();
  Win(races);
  PassTime(day);  // until the second chapter is available
  Open();
  OpenRoad();
  const auto prize = [&] { return OnTheRoad<RacesRewardItem>().at(0)->object; };
  EXPECT_FALSE(prize()->FindDescendant("ClaimButton")->IsActive()) << "the road leads there first";
  EXPECT_EQ(RacesOpen(), races) << "the next chapter waits for it";
  world::Play(4);
  EXPECT_TRUE(prize()->FindDescendant("ClaimButton")->IsActive());
  Press(prize(), "ClaimButton");
  ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  ASSERT_TRUE(world::Await([] { return !UIScreenManager::Transitioning(); }));
  Go(UIScreenType::Home);
  Open();
  OpenRoad();
  EXPECT_EQ(RacesOpen(), races) << "one sees it open";
  world::Play(4);
  EXPECT_EQ(RacesOpen(), races + 1);
  EXPECT_EQ(OnTheRoad<RacesRewardItem>().size(), 1u) << "that of the new chapter";
}

TEST_F(SeriesTab, ANewlyUnlockedRaceLooksLikeAnUnlockedOne) {
  Win(1);
  UserProgressData& progress = Storage::User().ProgressData();
  for (const bool isUpright : {true, false}) {
    Screen::SetDeviceSize(isUpright ? 1080 : 1920, isUpright ? 1920 : 1080);
    Open();
    progress.previousGameMode = series;
    progress.previousRace = series->rounds[0]->races[0];
    progress.didWinRaceSinceMenu = true;
    ScreenSnapshot opened;
    for (const bool isNew : {true, false}) {
      OpenRoad();
      EXPECT_EQ(RacesOpen(), isNew ? 1u : 2u);
      EXPECT_EQ(NumbersLit(), isNew ? 1u : 2u);
      world::Play(6);
      EXPECT_EQ(RacesOpen(), 2u);
      EXPECT_EQ(NumbersLit(), 2u);
      ScreenSnapshot now = TakeSnapshot(Road()->object);
      std::erase_if(now.parts, [](auto& part) {  // ignores particles, and pictures that are still loading
        return part.first.find("Particles") != part.first.npos || part.first.find("Container/Image") != part.first.npos;
      });
      EXPECT_EQ(isNew ? "" : now.DifferencesFrom(opened), "");
      opened = now;
      Road()->ClosePopup();
      world::Play(1);
    }
  }
}

TEST_F(EventsTab, ASeriesCanBeEnteredAfterALostResponse) {
  const Row<DSpecialEvent> series = Data_Series::Series().HeroEscort();
  AnswerTo(Data_Common::ServerCalls().carAddSpecialEvent(), {series->id, Value::Map()});
  ASSERT_FALSE(Storage::User().ProgressData().GetSpecialEventInfo(series)->HasEnteredEvent());
  Press(series->id);
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal; }, 5));
}

TEST_F(SeriesTab, TheEndOfASeriesClosesItsRoad) {
  Win(1);
  Open();
  OpenRoad();
  PassTime(8 * day);
  const auto end = [&] { return popups->GetPopupInstance(UIPopupType::SpecialEvent_Complete); };
  ASSERT_TRUE(world::Await([&] { return bool(end()); }));
  world::Play(1);
  EXPECT_FALSE(Road());
  EXPECT_THAT(Texts(end()->object), testing::IsSupersetOf({"Event", "Over", "Claim"}));
}

}  // namespace
