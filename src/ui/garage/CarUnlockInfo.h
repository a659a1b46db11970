#pragma once
#include <optional>
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

class DCar;
class DCase;

// Base of signs that tell how to get a car, and play an animation whenever they change.
class CarUnlockInfo : public engine::Component {
 public:
  void AtEnable() override {
    if (mPlayAnimOnEnable) PlayAnimation();
  }

 protected:
  void PlayAnimation();  // plays the animation at once, or as soon as the object becomes active

 private:
  bool mPlayAnimOnEnable = false;
};

// The garage level that unlocks the car.
class CarLevelUnlockInfo : public CarUnlockInfo {
 public:
  void Bind(engine::Row<DCar> data);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> m_LevelText;
  std::optional<int> mCurrentUnlockLevel;  // the level shown
};

// The league of versus races that unlocks the car.
class CarLeagueInfo : public CarUnlockInfo {
 public:
  void Bind(engine::Row<DCar> carData);
  void AtDestruction() override { UnloadIcon(); }
  void Declare(engine::Declaration& d) override;

 private:
  void UnloadIcon();
  engine::Ref<engine::RawImage> leagueIcon;
  std::optional<int> leagueIndex;  // the league shown
};

// The case that may contain the car. This sign isn't animated.
class CarCaseInfo : public engine::Component {
 public:
  void Bind(engine::Row<DCase> dCase);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RawImage> m_CaseImage;
  engine::Ref<engine::TextLabel> m_NameText;
};

// All signs that tell how to get a car. Only one of them is visible.
class CarUnlockInfoElements : public engine::Component {
 public:
  void Show(engine::Row<DCar> car);  // shows the sign for a car that the player doesn't have
  void Declare(engine::Declaration& d) override;

 private:
  void HideAll();

  // ---- set by the template
  engine::Ref<engine::SceneObject> CarNotFound;  // "Find this car in reward cases"
  engine::Ref<engine::SceneObject> HeroCar;      // "Special Car"
  engine::Ref<CarLevelUnlockInfo> LevelUnlock;
  engine::Ref<CarCaseInfo> CaseUnlock;
  engine::Ref<CarLeagueInfo> LeagueUnlock;
};
