#pragma once
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/Transition.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

namespace KovraEngine {
class DriftCar;
}

namespace UI {

// The health bar of a car. Its colour warns of low health, it flashes on damage, and it fades out while the car is healthy. The
// panel that contains the bar binds it.
class HUDFloatingInfoHealthBar : public DataBinderBehaviour<engine::Ref<KovraEngine::DriftCar>> {
 public:
  struct FillColor {
    float Threshold = 1;  // share of the health, below which the colours apply
    engine::Color Top;
    engine::Color Bottom;
    void Declare(engine::Declaration& d);
  };
  // Set by the panel before it binds a car
  bool AlwaysShow = false;     // true: stays visible while the car is healthy
  float DamageLimitRatio = 0;  // share of the health at which the race is lost; shown only by bars that are always visible

  void SetWidth(float width);  // units, at full health
  void UpdateImmediately();
  void ShowImmediately();  // shows the bar even if the car is healthy, and lets it flash

  void AtCreation() override;
  void AtEnable() override { UpdateImmediately(); }
  void EachFrame() override {
    if (HasBoundData()) UpdateView(Transition::Animated);
  }
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool FlashOnDamage() const { return m_FlashOnDamage; }
  void SetFlashOnDamage(bool to) { m_FlashOnDamage = to; }

 protected:
  void OnBinding(engine::Ref<KovraEngine::DriftCar> car) override;
  void OnDestroyed() override {
    engine::Kill(mFadeTween);
    engine::Kill(mFlashTween);
  }

 private:
  bool IsHealthy() const { return m_FadeOutThreshold > 0 && mFillTarget > m_FadeOutThreshold; }
  void UpdateView(Transition transition);
  void UpdateColor();
  void UpdateDamageMarker();
  void SetAlpha(float alpha);  // ends a fade
  void FadeOut(float delay);   // s

  // The flash is a second bar, exactly over the first one.
  void Flash();
  void SetupFlashFill();
  void FitFlash();
  void HideFlash();
  engine::RectTransform& Rect() const { return engine::RectOf(*object); }
  float mMaxWidth = 0;     // units, at full health
  float mFillTarget = 0;   // share of the health
  float mFillCurrent = 0;  // share of the health
  engine::Ref<engine::Tween> mFadeTween;
  engine::Ref<engine::Tween> mFlashTween;
  engine::Ref<engine::CanvasGroup> mGroup;
  engine::Ref<engine::Image> m_Fill;
  engine::Ref<engine::Image> m_Flash;              // may be absent
  engine::Ref<engine::Image> m_DamageLimitMarker;  // may be absent
  std::vector<FillColor> m_Colors;
  float m_FadeOutThreshold = .5f;  // share of the health, above which the car counts as healthy and the bar fades out; 0: never
  bool m_FlashOnDamage = true;
};

}  // namespace UI
