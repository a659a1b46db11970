#pragma once
#include "engine/core/EnumNames.h"

// Enumerations shared by sheets, profile and server calls. Enumerations that belong to a single class are declared there. An empty
// cell of a sheet is read as NULL_.

ENUM(eRewardType, None = -1, Currency, CustomisationPart, Powerup, Car);
// Negative values select several rarities. Adaptive, Random and None (also called Unlisted or NULL_) permit all.
ENUM(eRarity, UncommonOrLower = -100, RareOrLower = -101, EpicOrLower = -102, UncommonOrHigher = -103, RareOrHigher = -104,
    EpicOrHigher = -105, Adaptive = -10, Random = -2, Unlisted = -1, None = -1, NULL_ = -1, Common = 0, Uncommon, Rare, Epic,
    Legendary, MAX);
// Respect: points for versus leagues. Power: points for the player's level, from upgrades of cars. Level: the last level for which
// the player got a reward; the inventory stores it like a currency. IAP: real money.
ENUM(eCurrencyType, Respect = -3, Level = -2, None = -1, NULL_ = -1, Cash = 0, Gold, Star, Power, IAP, MAX);

ENUM(eCarTier, None = 0, NULL_ = 0, Tier1, Tier2, Tier3, Tier4, Tier5);
// Values below -1 are categories of the garage, not types of cars.
ENUM(eCarType, Hero = -4, UpgradeReady = -3, Owned = -2, NonPlayer = -1, NULL_ = -1, None = -1, Classic = 0, Muscle, Street, Sport,
    Super, Hyper, MAX);
ENUM(eUnlockType, NULL_ = -1, UserLevel, SpecialEvent, Hero, VersusLeague);  // how players get a car
ENUM(DamageState, Undefined = -1, Fine, Warning, Totalled);
ENUM(eUpgradeInfoType, NULL_ = -1, None = -1, Power = 0, Handling, Boost, Armor, Attack, MAX);  // as shown to players
// The detailed stats that races use.
ENUM(UpgradeStatType, None = -1, Speed, Acceleration, Handling, TurnLimit, BoostSpeed, BoostTime, Armor, Damage, MAX);
// Properties of the rev counter in the mini-game at the start of a race.
ENUM(TachoProperty, NeedleAccel, NeedleDecel, GreenZoneStart, GreenZoneSize, RedZoneSizeLeft, RedZoneSizeRight);

// SpecialEvent: a series of races for a hero car. Community: an event with a goal that all players reach together.
ENUM(eGameMode, None = -1, NULL_ = -1, Challenge = 0, Versus, Mission, HighStakes, SpecialEvent, LeaderboardEvent, LadderEvent,
    Community, ChainEvent, Training);
// What players must have achieved to unlock something: see UnlockCriteriaHelper.
ENUM(eUnlockCriteria, NULL_ = -1, Ladder, Challenge, SpecialEvent, UserLevel, Currency, CarPI, CarTier, Collection);

// Cases up to Tutorial need a slot and time to open; the others open at once. Mystery: the type that is next in the order of cases
// for slots.
ENUM(eCaseType, Mystery = -2, None = -1, NULL_ = -1, RunnerUp = 0, Common, Uncommon, Rare, Epic, Legendary, CarChallenge, Tutorial,
    MissionsStar, LevelUp, Tournament, Challenge, Event, SeriesChapter, SeriesChapterFail, Versus, ChainEvent, Free, UpdateApp,
    ReturningUser, MiscRewards, TutorialInstant, StoreCase, SpecialOffer, IAP, MAX);
// How the player got a case.
ENUM(CaseOrigin, NotSet, Debug, LevelUp, Challenge, Versus, FreeCase, MissionStars, Update, Shop, ReturningUser);
ENUM(CasePart, Body, Lights);  // parts of a case's model, each with its own material

// Settings of the graphics quality, see DQuality.
ENUM(eDrawDistance, Close, Medium, Far);
ENUM(eExplosionQuality, Low, Medium, High);
ENUM(eLevelQuality, Low, Medium, High);

enum class LoanedCars { Exclude, Include };  // whether a search also finds cars on loan
