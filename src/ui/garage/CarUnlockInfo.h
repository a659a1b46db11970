#pragma once
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

class DCar;
class DCase;
using engine::Row;

// A way to get a car that the player doesn't have yet. Its sign is animated when it differs from the previous one.
class CarUnlockInfo : public engine::Component {
 public:
  void AtEnable() override {
    if (mPlayAnimOnEnable) PlayAnimation();
  }

 protected:
  void PlayAnimation();  // now, or when it becomes active
  bool mPlayAnimOnEnable = false;
};

class CarLevelUnlockInfo : public CarUnlockInfo {  // the garage level that unlocks the car
 public:
  void Bind(Row<DCar> data);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> m_LevelText;
  int mCurrentUnlockLevel = 0;
};

class CarLeagueInfo : public CarUnlockInfo {  // the league of versus races that unlocks it
 public:
  void Bind(Row<DCar> carData);
  void AtDestruction() override { UnloadIcon(); }
  void Declare(engine::Declaration& d) override;

 private:
  void UnloadIcon();
  engine::Ref<engine::RawImage> leagueIcon;
  int leagueIndex = 0;
};

class CarCaseInfo : public engine::Component {  // the case that may contain it
 public:
  void Bind(Row<DCase> dCase);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RawImage> m_CaseImage;
  engine::Ref<engine::TextLabel> m_NameText;
};

// All ways to get a car, of which the garage shows the next one.
class CarUnlockInfoElements : public engine::Component {
 public:
  void Show(Row<DCar> car, bool isOnLoan);
  void HideAll();
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> CarNotFound;
  engine::Ref<engine::SceneObject> HeroCar;
  engine::Ref<CarLevelUnlockInfo> LevelUnlock;
  engine::Ref<CarCaseInfo> CaseUnlock;
  engine::Ref<CarLeagueInfo> LeagueUnlock;
};
