#pragma once
#include "engine/interface/Graphics.h"
#include "game/data/store/DCase.h"

class CardRarityUI;
class DVersusBonus;

namespace UI {

// What a case holds, as a bubble that points at it. It goes with the next touch, wherever that is, and when the device is turned.
class CaseInfoTooltip : public engine::RectPart {
 public:
  ENUM_IN_CLASS(Direction, Up, Down)  // stands above the place, hangs below it
  void Initialize(const DCase& shown, engine::Vector3 place, Direction direction,
      Row<DVersusBonus> bonus = nullptr);  // in the world; none: the player's own
  void Hide();
  void EachFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetInfo(const DCase& shown, Row<DVersusBonus> bonus);
  void CreateCards(const DCase& shown);
  void OnTurned(bool) { Hide(); }

  engine::Ref<engine::SceneObject> cashContainer, cardsContainer, cardsGuaranteedContainer;
  engine::Ref<engine::TextLabel> cashLabel, cardsLabel;
  engine::Ref<engine::RectTransform> pointerContainer;
  engine::Ref<CardRarityUI> cardItem;
  std::vector<engine::Ref<CardRarityUI>> cardItems;
  int64_t shownIn = 0;  // frame
  bool isHiding = false;
};

// The one bubble that all screens share.
struct CaseInfoTooltipManager {
  // A second tap closes it; then nothing new is shown.
  static engine::Ref<CaseInfoTooltip> Show(const DCase& shown, engine::Vector3 place, engine::Ref<engine::SceneObject> parent,
      CaseInfoTooltip::Direction direction, Row<DVersusBonus> bonus = nullptr);
  static void Hide();
  static void MakeWay();  // as a finger comes down on another case: at once, so that the same tap can show that one
};

}  // namespace UI
