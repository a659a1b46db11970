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
void VersusTierIcon::UnloadIcon() {
  if (icon && icon->GetTexture()) Assets::UnloadResourcesTexture(icon);
}
void VersusTierIcon::SetOpacity(float alpha) { icon->SetAlpha(alpha); }

void VersusTierIcon::StopIconEdges() {
  for (auto& glow : glows) Kill(glow);
  glows.clear();
  for (auto& mask : {edgeMask, qdMask, lowerMask})
    if (mask) mask->object->SetActive(false);
}

// Lights cross the badge one after another, then pause. A random delay keeps neighbouring badges from shining in step.
void VersusTierIcon::AnimateIconEdges() {
  // loopDuration: s; designSize: width and height for which the positions below are meant
  constexpr float loopDuration = 6.5f, designSize = 200;
  StopIconEdges();
  const Vector2 size = rect.Size() / designSize;
  const float delay = 2 * Random::Value();
  struct {
    Ref<Mask> mask;
    Ref<RectTransform> light;
    Vector2 from, to;
    float startTime, duration;
    bool rotates;
  } lightPaths[] = {{edgeMask, iconEdgeGlow, {-363, 0}, {360, 50}, 0, 4, true},
      {qdMask, iconQdGlow, {-400, 0}, {350, 0}, .85f, 3, true},
      {lowerMask, iconLowerGlow, {-340, 0}, {90, -350}, 1.8f, 2.5f, false}};
  for (auto& lightPath : lightPaths) {
    lightPath.mask->object->SetActive(true);
    lightPath.light->SetAnchoredPosition(lightPath.from * size);
    const Ref<Sequence> sequence = Sequence::Create();
    sequence->Insert(lightPath.startTime,
        Tween::AnchorMove(lightPath.light, lightPath.to * size, lightPath.duration)->SetEase(Ease::InOutCubic));
    if (lightPath.rotates)
      sequence->Insert(lightPath.startTime,
          Tween::LocalRotate(lightPath.light, {0, 0, -360}, lightPath.duration, RotateMode::LocalAxisAdd)
              ->SetEase(Ease::InOutCubic));
    sequence->AppendInterval(loopDuration - lightPath.startTime - lightPath.duration);
    sequence->SetLoops(-1)->SetDelay(delay);
    glows.push_back(sequence);
  }
}
