#pragma once
#include "engine/animation/Tween.h"
#include "game/data/races/DRace.h"
#include "game/race/cinematics/CinematicCutscene.h"
#include "toolkit/framework/UIExtension.h"

namespace UI {

// What a film calls the race that it leads into.
struct FilmTitle {
  std::string name, description;
};
FilmTitle TitleOf(Row<DRace> race);

// Black bars above and below, which draw back from the picture, or close like a shutter.
class BlackBarsReveal : public engine::Component {
 public:
  void Cover();                      // at once
  void Close(float duration);        // s
  void StartReveal(float duration);  // s
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  void MoveTo(float share);  // 0: as they cover; 1: all away
  engine::Ref<engine::RectTransform> topBar, bottomBar;
  float topInit = 0, bottomInit = 0;  // where they stand
  bool isAway = true;                 // also before they first cover
};

// The name of the race, for a moment.
class RaceTitleBanner : public engine::Component {
 public:
  void ShowBanner(float duration);  // s; 0 and below: 2
  void Hide();
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::CanvasGroup> canvasGroup;
  engine::Ref<engine::TextLabel> titleText, subText;
};

// Lies over the race while that is a film: during cut-scenes and rolling starts, which ask for the title.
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
