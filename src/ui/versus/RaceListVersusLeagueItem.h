#pragma once
#include "engine/interface/Controls.h"
#include "engine/render/Texture.h"
#include "race/modes/DVersus.h"
#include "ui/widgets/BaseScrollerItem.h"
#include "ui/widgets/KovraButton.h"

class VersusInfo;

namespace UI::Home {

// The card of one league: how far the player is in it, and the way into its next race; or its prize, or what it takes to get
// there.
class RaceListVersusLeagueItem : public BaseScrollerItem {
 public:
  ENUM_IN_CLASS(State, Completed, Current, Locked, Reached, Claim, Claimed, Previous)
  engine::Ref<KovraButton> RaceButton() const { return raceButton; }

  void OnRaceClick();
  void OnClaimClick();
  void Declare(engine::Declaration& d) override;

 protected:
  void InitData() override;
  void UnloadData() override;

 private:
  Row<DVersusLeague> League() const { return Data<Row<DVersusLeague>>(); }
  State FindState() const;
  int NextLeaguePoints() const;                        // -1: it is the last one
  void ShowProgress();
  void ShowCar();                                      // the player's strongest one, ready to go
  void ShowPrize();
  void OnCarSelected(bool isValid);
  void OnPrizeClaimed(Row<DServerCall> item, int error);

  Row<DVersus> versus;
  engine::Shared<VersusInfo> info;                     // none: the server has told nothing yet
  State state = State::Locked;
  engine::Ref<engine::RawImage> background, carImage;
  engine::Owned<engine::Texture> carPicture;
  std::string carLook;                                 // of which it was taken
  engine::Ref<engine::SceneObject> lockedOverlay, respectContainer, leagueMastered;
  engine::Ref<engine::TextLabel> leagueIndex, leagueNameLabel, respectLabel, respectMaxLabel, unlockLabel, prizeLabel;
  engine::Ref<engine::FillBar> respectProgress;
  engine::Ref<KovraButton> raceButton, claimButton;
};

}  // namespace UI::Home
