#pragma once
#include "ui/home/HomeScreenModule.h"

// The player's garage, a tab of the home screen.
class HomeGarageGridModule : public HomeScreenModule {};
