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
// ends. The object is switched off while the whole picture is free.
class BlackBarsReveal : public engine::Component {
 public:
  void CloseInstantly();
  void Close(float duration);        // s
  void StartReveal(float duration);  // s; opens the bars, unless they are open already
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Activate(float openFraction);     // shows the bars in this position, and ends their movement
  void SetOpenFraction(float fraction);  // 0: bars closed; 1: whole picture free

  bool isClosed = false;  // also true while the bars close; false as soon as they begin to open
  // Anchored positions of the closed bars
  float closedTopY = 0;
  float closedBottomY = 0;

  // ---- set by the template
  engine::Ref<engine::RectTransform> topBar;
  engine::Ref<engine::RectTransform> bottomBar;
};

// Shows title and description of the race for some seconds.
class RaceTitleBanner : public engine::Component {
 public:
  static constexpr float defaultDuration = 2;  // s
  void ShowBanner(float duration);             // s; 0 or less: defaultDuration
  void Hide();
  void Declare(engine::Declaration& d) override;

 private:
  void FadeInAndOut(float duration);  // s between the two fades

  // ---- set by the template
  engine::Ref<engine::CanvasGroup> canvasGroup;
  engine::Ref<engine::TextLabel> titleText;
  engine::Ref<engine::TextLabel> subText;
};

// The overlay of cut-scenes and rolling starts: black bars, and the race's title when the cut-scene requests it.
class FilmOverlay : public engine::Component {
 public:
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnStateChanged(const EngineStateEvent& event);
  void OnHudEvent(const EngineHUDEvent& event);
  void OnOverlayRequest(KovraEngine::cinematicOverlayRequestType type);

  // ---- set by the template
  engine::Ref<BlackBarsReveal> bars;
  engine::Ref<RaceTitleBanner> title;
};

}  // namespace UI
