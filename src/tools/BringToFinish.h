#pragma once

// Sets all cars of a race down shortly before its finish, at speed and as near to each other as they can be: the player in front.
void BringToFinish();
