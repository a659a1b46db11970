#pragma once
#include <cstdint>
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/data/store/DCase.h"

class CardRarityUI;
class DVersusBonus;

namespace UI {

// A tooltip that points at a case and shows its contents. It closes at the next touch anywhere, and when the device is rotated.
class CaseInfoTooltip : public engine::RectPart {
 public:
  ENUM_IN_CLASS(Direction, Up, Down)  // Up: the tooltip stands above the position; Down: below it
  // position: in world space, which is in pixels for the interface. bonus: null for that of the player's league.
  void Initialize(const DCase& dCase, engine::Vector3 position, Direction direction, Row<DVersusBonus> bonus = nullptr);
  void Hide();
  void EachFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void PlaceAt(engine::Vector3 position, Direction direction);
  void SetInfo(const DCase& dCase, Row<DVersusBonus> bonus);
  void CreateCards(const DCase& dCase);
  void OnOrientationChanged(bool) { Hide(); }

  engine::Ref<engine::SceneObject> cashContainer;
  engine::Ref<engine::SceneObject> cardsContainer;
  engine::Ref<engine::SceneObject> cardsGuaranteedContainer;
  engine::Ref<engine::TextLabel> cashLabel;
  engine::Ref<engine::TextLabel> cardsLabel;
  engine::Ref<engine::RectTransform> pointerContainer;
  engine::Ref<CardRarityUI> cardItem;
  std::vector<engine::Ref<CardRarityUI>> cardItems;
  int64_t openedFrame = 0;  // frame in which the tooltip opened; the touch that ends in it doesn't close the tooltip
  bool isHiding = false;
};

// The only such tooltip, shared by all screens.
struct CaseInfoTooltipManager {
  // Shows the tooltip, or closes it if it is open, so that a second tap on the same case closes it. Before a tap on another case,
  // HideForNextTap has to be called.
  static engine::Ref<CaseInfoTooltip> Show(const DCase& dCase, engine::Vector3 position, engine::Ref<engine::SceneObject> parent,
      CaseInfoTooltip::Direction direction, Row<DVersusBonus> bonus = nullptr);
  static void Hide();  // hides the tooltip with an animation
  // Called when a finger touches another case: hides the tooltip without animation, so that the same tap can show that case.
  static void HideForNextTap();
};

}  // namespace UI
