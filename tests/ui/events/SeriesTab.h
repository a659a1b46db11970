#pragma once
#include <algorithm>
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserProgressData.h"
#include "tests/ui/events/EventsTab.h"
#include "ui/events/RacesChapterItem.h"
#include "ui/events/RacesLevelItem.h"
#include "ui/events/RacesLevelTab.h"
#include "ui/events/RacesPopup.h"
#include "ui/events/RacesRewardItem.h"

// The Events tab with a new series. The player doesn't have the loan car of the series yet.
struct SeriesTab : EventsTab {
  const Row<DSpecialEvent> series = Data_Series::Series().HeroEscort();

  // The player's progress in the series.
  Shared<SpecialEventInfo> Info() { return Storage::User().ProgressData().GetSpecialEventInfo(series); }

  void BorrowCar() {
    AwaitSuccess([&](auto answer) { Info()->SetupSpecialEventCar(answer); });
  }

  Ref<UIPopupBase> ShowRaces() { return UI::Popups::RacesPopup::ShowRacesPopup(series, {}); }

  // Changes the player's progress as if this many races had been won, from the first chapter on.
  void SetCompletedRaces(size_t count) {
    Value::Map progress;
    for (const Row<DLadderRound> chapter : series->rounds) {
      const size_t completed = std::min(count, chapter->races.size());
      progress[chapter->id] = Value::Map{{"userProgress", completed}};
      count -= completed;
    }
    Info()->ParseServerData(RunningEvent({{"progress", progress}}));
  }
};
