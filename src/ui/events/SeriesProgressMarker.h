#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "game/data/store/DCase.h"

class ChainEventInfo;
class DLadderRound;
class KovraButton;
class SpecialEventInfo;
struct ChainEventPrizeData;

// A prize on the progress bar of a series or a chain event.
class SeriesProgressMarker : public engine::RectPart {
 public:
  void SetupRound(const SpecialEventInfo& series, Row<DLadderRound> round);  // the case for completing a chapter
  // The prize of a chain event. A tap shows the contents of its case. scoreNeeded: as a text, such as "12 km"
  void SetupPrize(const ChainEventInfo& chain, const ChainEventPrizeData& prize, const std::string& scoreNeeded);

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  enum class State { AlreadyClaimed, Claimable, Locked };
  void Show(engine::Ref<engine::CanvasGroup> icon, State state);
  void OnMarkerButtonPressed();  // when a finger touches the marker
  void OnMarkerButtonClicked();  // when the finger is lifted from the marker

  engine::Ref<engine::CanvasGroup> cashIcon;
  engine::Ref<engine::CanvasGroup> caseIcon;
  engine::Ref<engine::CanvasGroup> cardsIcon;
  engine::Ref<engine::SceneObject> backgroundBlack;
  engine::Ref<engine::SceneObject> backgroundGold;
  engine::Ref<KovraButton> buttonComponent;
  engine::Ref<engine::TextLabel> topLabel;
  engine::Shared<DCase> prizeCase;  // made from the server's data, not a row of the sheets; null if the marker has no tooltip
};
