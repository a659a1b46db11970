#pragma once
#include <cstdint>
#include <vector>
#include "engine/interface/Graphics.h"
#include "game/data/store/DCase.h"

class CardRarityUI;
class DVersusBonus;

namespace UI {

// A tooltip that points at a case and shows its contents. It closes at the end of the next touch anywhere, and when the device is
// rotated.
class CaseInfoTooltip : public engine::RectPart {
 public:
  ENUM_IN_CLASS(Direction, Up, Down)  // where the tooltip stands: above the position, or below it
  // position: in world space, which is in pixels for the interface. bonus: null for that of the player's league.
  void Initialize(const DCase& dCase, engine::Vector3 position, Direction direction, Row<DVersusBonus> bonus = nullptr);
  void Hide();  // with an animation
  void EachFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void PlaceAt(engine::Vector3 position, Direction direction);
  void SetInfo(const DCase& dCase, Row<DVersusBonus> bonus);  // shows the cash, and the total number of cards
  void CreateCards(const DCase& dCase);                       // shows the number of cards of each rarity
  void OnOrientationChanged(bool) { Hide(); }

  // ---- set by the template
  engine::Ref<engine::SceneObject> cashContainer;
  engine::Ref<engine::SceneObject> cardsContainer;
  engine::Ref<engine::SceneObject> cardsGuaranteedContainer;
  engine::Ref<engine::TextLabel> cashLabel;
  engine::Ref<engine::TextLabel> cardsLabel;
  engine::Ref<engine::RectTransform> pointerContainer;
  engine::Ref<CardRarityUI> cardItem;  // copied for each rarity

  // ---- state
  std::vector<engine::Ref<CardRarityUI>> cardItems;
  int64_t openedFrame = 0;  // frame in which the tooltip opened
  bool isHiding = false;
};

// Opens the tooltip with the contents of a case. All screens share one tooltip.
struct CaseInfoTooltipManager {
  // If the tooltip is open, only closes it, so that a second tap on a case hides its contents again.
  static engine::Ref<CaseInfoTooltip> Show(const DCase& dCase, engine::Vector3 position, engine::Ref<engine::SceneObject> parent,
      CaseInfoTooltip::Direction direction, Row<DVersusBonus> bonus = nullptr);
  static void Hide();  // with an animation
  // Hides the tooltip at once. Where several cases lie side by side, their buttons call this when they are pressed down: the same
  // tap can then show the contents of another case.
  static void HideForNextTap();
};

}  // namespace UI
