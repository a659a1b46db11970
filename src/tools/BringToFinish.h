#pragma once

// Places all cars of a race shortly before the finish, at full speed and close together, with the player in front.
void BringToFinish();
