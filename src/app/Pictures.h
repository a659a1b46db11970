#pragma once

// The options --picture and --film: save screenshots of the running game.

bool IsPictureRequested();           // true with --picture
bool IsNeededForPicture(int frame);  // true if the frame has to be drawn for a picture, even without a window
void SaveFilmFrame(int frame);       // saves the frame that was just drawn, if it belongs to the film
void SaveLastPicture();              // saves the picture of --picture; to be called after the last frame
