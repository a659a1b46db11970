#pragma once
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "ui/versus/VersusLeaguesPopup.h"
#include "ui/versus/VersusLoadingModule.h"
#include "ui/versus/VersusPopup.h"

// A player in a versus league, whose last race can change the points.
struct VersusChange : Interface {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const engine::Shared<VersusInfo> info = engine::MakeShared<VersusInfo>(versus);
  VersusChange() { Storage::User().ProgressData().AddEventInfo(info); }

  void EndRace(int before, int after) {
    const auto at = [&](int score, engine::Value::Map more) {
      more["league"] = versus->GetLeagueByScore(score)->id;
      more["score"] = score;
      return engine::Value(std::move(more));
    };
    info->ParseServerData(at(before, {}));
    info->UpdateRaceEndVersusData(at(after, {{"change", after - before}}));
  }
  static std::string Text(engine::Ref<engine::SceneObject> in, const char* name) {
    return in->FindDescendant(name)->Get<engine::TextLabel>()->Text();
  }
};
