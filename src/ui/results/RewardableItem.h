#pragma once
#include <string>
#include "game/data/store/DRewardable.h"
#include "ui/workshop/DecalSample.h"

class DCar;
class DCustomiseUnlock;

namespace UI {

// A tile of a RewardableRow. It shows an amount of a currency, cards of a car, or a car part; paints and decals have a sample.
class RewardableItem : public engine::Component {
 public:
  void SetupReward(Row<DRewardable> newReward, int newAmount, bool isNewCar = false);  // isNewCar: only stored, for IsNewCar()
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  Row<DRewardable> Reward() const { return reward; }
  int Amount() const { return amount; }
  bool IsNewCar() const { return isNew; }

 private:
  void HideAllParts();
  void ShowAmount();
  void ShowCar(Row<DCar> car);
  void ShowPart(const DCustomiseUnlock& unlock);
  void ShowPaint(const std::string& id);
  void ShowManufacturer(Row<DCar> car);

  // ---- parts of the tile, of which each kind of reward shows some
  engine::Ref<engine::Image> border;
  engine::Ref<engine::Image> icon;
  engine::Ref<engine::Image> paintPanel;
  engine::Ref<DecalSample> decalSample;
  engine::Ref<engine::RawImage> carThumbnail;
  engine::Ref<engine::Image> manufacturerLogo;
  engine::Ref<engine::TextLabel> partType;
  engine::Ref<engine::TextLabel> partName;
  engine::Ref<engine::TextLabel> amountText;

  // ---- what the tile shows
  Row<DRewardable> reward;
  int amount = 0;
  bool isNew = false;
};

}  // namespace UI
