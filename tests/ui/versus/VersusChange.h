#pragma once
#include <string>
#include <utility>
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "ui/versus/RaceListVersusPanel.h"
#include "ui/versus/VersusLeaguesPopup.h"
#include "ui/versus/VersusLoadingModule.h"
#include "ui/versus/VersusPopup.h"

// A player in a versus league, whose last race can change the points.
struct VersusChange : Interface {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const engine::Shared<VersusInfo> info = engine::MakeShared<VersusInfo>(versus);
  engine::Ref<engine::SceneObject> list;
  VersusChange() { Storage::User().ProgressData().AddEventInfo(info); }

  // Receives the player's score and league from the server. more: further data of the answer
  void SetScore(int score, engine::Value::Map more = {}) { info->ParseServerData(Standing(score, std::move(more))); }
  void EndRace(int before, int after) {
    SetScore(before);
    info->UpdateRaceEndVersusData(Standing(after, {{"change", after - before}}));
  }
  // Creates the race tab's list, with a card for each league.
  engine::Ref<UI::Home::RaceListVersusPanel> CreatePanel() {
    list = engine::Templates::Make("home/RaceListModule", screens->Canvas()->object);
    return list->Get<UI::Home::RaceListVersusPanel>(engine::Scope::Descendants, engine::Inactive::Include);
  }
  static std::string Text(engine::Ref<engine::SceneObject> in, const char* name) {
    return in->FindDescendant(name)->Get<engine::TextLabel>()->Text();
  }

 private:
  engine::Value Standing(int score, engine::Value::Map more) const {
    more["league"] = versus->GetLeagueByScore(score)->id;
    more["score"] = score;
    return more;
  }
};
