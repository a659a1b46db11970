#pragma once
#include "engine/interface/Controls.h"
#include "engine/render/Texture.h"
#include "meta/versus/DVersus.h"
#include "ui/framework/KovraButton.h"

class VersusInfo;

namespace UI::Home {

struct RaceListVersusLeagueItemModel {
  Row<DVersus> Versus;
  Row<DVersusLeague> League;
};

// The card of one league: how far the player is in it, and the way into its next race.
class RaceListVersusLeagueItem : public engine::RectPart {
 public:
  ENUM_IN_CLASS(State, Completed, Current, Locked, Reached, Claim, Claimed, Previous)
  const RaceListVersusLeagueItemModel& Model() const { return model; }
  void SetModel(const RaceListVersusLeagueItemModel& to) { model = to, InitData(); }
  void InitData();
  engine::Ref<KovraButton> RaceButton() const { return raceButton; }

  void OnRaceClick();
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  State FindState() const;
  int NextLeaguePoints() const;                        // -1: it is the last one
  void ShowProgress();
  void ShowCar();                                      // the player's strongest one, ready to go
  void OnCarSelected(bool isValid);

  RaceListVersusLeagueItemModel model;
  engine::Shared<VersusInfo> info;                     // none: the server has told nothing yet
  State state = State::Locked;
  engine::Ref<engine::RawImage> background, carImage;
  engine::Owned<engine::Texture> carPicture;
  std::string carLook;                                 // of which it was taken
  engine::Ref<engine::SceneObject> lockedOverlay, respectContainer;
  engine::Ref<engine::TextLabel> leagueIndex, leagueNameLabel, respectLabel, respectMaxLabel;
  engine::Ref<engine::FillBar> respectProgress;
  engine::Ref<KovraButton> raceButton;
};

}  // namespace UI::Home
