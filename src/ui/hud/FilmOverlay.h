#pragma once
#include <string>
#include "engine/animation/Tween.h"
#include "game/data/races/DRace.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "toolkit/framework/UIExtension.h"

namespace UI {

// Title and description of a race, as shown in its intro.
struct RaceTitle {
  std::string name;
  std::string description;
};
RaceTitle TitleOf(Row<DRace> race);

// The black bars above and below a cut-scene. They slide out of the picture as the race begins, and close like a shutter when it
// ends.
class BlackBarsReveal : public engine::Component {
 public:
  void CloseInstantly();
  void Close(float duration);        // s
  void StartReveal(float duration);  // s
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  void SetOpenFraction(float fraction);  // 0: bars closed; 1: picture free
  engine::Ref<engine::RectTransform> topBar;
  engine::Ref<engine::RectTransform> bottomBar;
  // Anchored positions of the closed bars
  float closedTopY = 0;
  float closedBottomY = 0;
  bool isClosed = false;  // false also while the bars open
};

// Shows title and description of the race for some seconds.
class RaceTitleBanner : public engine::Component {
 public:
  void ShowBanner(float duration);  // s; 0 or less stands for 2 s
  void Hide();
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::CanvasGroup> canvasGroup;
  engine::Ref<engine::TextLabel> titleText;
  engine::Ref<engine::TextLabel> subText;
};

// The overlay of cut-scenes and rolling starts: black bars, and the race's title when the cut-scene requests it.
class FilmOverlay : public engine::Component {
 public:
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  void OnStateChanged(const EngineStateEvent& event);
  void OnMessage(const EngineHUDEvent& event);
  void OnOverlayRequest(KovraEngine::cinematicOverlayRequestType type);
  engine::Ref<BlackBarsReveal> bars;
  engine::Ref<RaceTitleBanner> title;
};

}  // namespace UI
