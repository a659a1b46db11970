#include "ui/versus/VersusTierIcon.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Random.h"
#include "engine/core/Register.h"
#include "game/data/versus/DVersusLeague.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

REGISTER(VersusTierIcon);

void VersusTierIcon::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(icon);
  FIELD(edgeMask);
  FIELD(qdMask);
  FIELD(lowerMask);
  FIELD(iconEdgeGlow);
  FIELD(iconQdGlow);
  FIELD(iconLowerGlow);
}

void VersusTierIcon::SetFromLeague(Row<DVersusLeague> league) {
  UnloadIcon();
  icon->SetEnabled(bool(league));
  if (!league) return StopIconEdges();
  icon->SetTexture(Assets::LoadTexture(ResourceDirectory::uiTournamentTiers, league->icon));
  const std::string number = std::to_string(league->GetIndexOfLeague() + 1);
  for (auto& mask : {edgeMask, lowerMask}) mask->SetSprite("league/edge" + number);
  qdMask->SetSprite("league/sign" + number);
  AnimateIconEdges();
}
void VersusTierIcon::UnloadIcon() { Assets::UnloadResourcesTexture(icon); }
void VersusTierIcon::AtDestruction() {
  StopIconEdges();
  UnloadIcon();
}
void VersusTierIcon::SetOpacity(float alpha) { icon->SetAlpha(alpha); }

void VersusTierIcon::StopIconEdges() {
  for (auto& glow : glows) Kill(glow);
  glows.clear();
  for (auto& mask : {edgeMask, qdMask, lowerMask})
    if (mask) mask->object->SetActive(false);
}

// A light that crosses a part of the badge: its edge, the sign in its middle ("qd" in names) or its lower edge.
struct LightPath {
  Ref<Mask> mask;
  Ref<RectTransform> light;
  Vector2 from;
  Vector2 to;
  float startTime;      // s
  float duration;       // s
  bool rotates = true;  // the light turns once on its way
};

// Lights cross the badge one after another, then pause. A random delay keeps neighbouring badges from shining in step.
void VersusTierIcon::AnimateIconEdges() {
  constexpr float loopDuration = 6.5f;  // s
  constexpr float designSize = 200;     // units; the positions below are for a badge of this width and height
  StopIconEdges();
  const Vector2 scale = rect.Size() / designSize;
  const float delay = 2 * Random::Value();
  const LightPath paths[] = {
      {.mask = edgeMask, .light = iconEdgeGlow, .from = {-363, 0}, .to = {360, 50}, .startTime = 0, .duration = 4},
      {.mask = qdMask, .light = iconQdGlow, .from = {-400, 0}, .to = {350, 0}, .startTime = .85f, .duration = 3},
      {.mask = lowerMask,
          .light = iconLowerGlow,
          .from = {-340, 0},
          .to = {90, -350},
          .startTime = 1.8f,
          .duration = 2.5f,
          .rotates = false},  // this light follows the straight lower edge
  };
  for (const LightPath& path : paths) {
    path.mask->object->SetActive(true);
    path.light->SetAnchoredPosition(path.from * scale);
    const Ref<Sequence> sequence = Sequence::Create();
    sequence->Insert(path.startTime, Tween::AnchorMove(path.light, path.to * scale, path.duration)->SetEase(Ease::InOutCubic));
    if (path.rotates) {
      const auto rotation = Tween::LocalRotate(path.light, {0, 0, -360}, path.duration, RotateMode::LocalAxisAdd);
      sequence->Insert(path.startTime, rotation->SetEase(Ease::InOutCubic));
    }
    sequence->AppendInterval(loopDuration - path.startTime - path.duration);
    sequence->SetLoops(-1)->SetDelay(delay);
    glows.push_back(sequence);
  }
}
