// All music of the game, which Music.cpp plays. SongPattern.h explains the notation of the patterns. The section {4, "PAL", 0.25f}
// has four bars of pad, arpeggio and lead, with the filter a quarter open. The parts:
//   K kick, S snare, H hats, B bass, P pad, C stabs (short chords), A arpeggio, L lead, M second melody, X crash, R riser, F fill
#include "content/sounds/Songs.h"
#include "content/sounds/Instruments.h"

namespace content::sounds {

// clang-format off
static const std::vector<Song> songs{
    // Menu: relaxed, played by a live band
    {.event = "Music/Frontend", .take = 0, .tempo = 96, .key = D2, .chords = {1, 6, 3, 7, 1, 6, 4, 5},
     .kick = "x.....x...x.....", .snare = "....x.......x..o", .hats = "..x.o.x...x.o.xo",
     .bass = "1--.1.5-1--.8.5.", .arpeggio = "1.3.5.4.6.5.4.3.",
     .lead = "5-----4-3-----1- 3-----4-6------- 5-----7-8---7-5- 4-----5-2------- "
             "1-----3-5---4-3- 8-----6-3------- 4-----6-8---6-4- 7-------5---....",
     .secondMelody = "8-------A---9-8- 6-----5-6---8--- 7-----8-7---5--- 9-------7------- "
                     "A---9-8-5------- 6---8-A-8------- B-----A-8------- 9-------7---5---",
     .stabs = "x.....x...x.....", .distortion = 0.2f, .ducking = 0.35f, .loudness = -17, .leadWave = Wave::Triangle,
     .drums = Drums::Live, .swing = 0.1f,
     .sections = {
        {4, "PAL", 0.25f},
        {4, "PABKH", 0.45f},
        {8, "PABKSHLX", 0.7f},
        {4, "PABC", 0.4f},
        {4, "PABKHCF", 0.5f},
        {8, "PABKSHMCX", 0.75f},
        {4, "PA", 0.35f},
     }},

    // Menu: slow and dreamy, over a drum machine
    {.event = "Music/Frontend", .take = 1, .tempo = 84, .key = G2, .chords = {1, 4, 7, 3, 6, 4, 7, 5, 6, 7, 1, 3, 6, 7, 4, 5},
     .kick = "x.........x.....", .snare = "........x.......", .hats = "..o.x.o...o.x.oo",
     .bass = "1-------..1-5---1-------..5-8-5-", .arpeggio = "1..3..5..4..3.5.3..1..6..4..5.3.",
     .lead = "8--9--8-5------- 6--7--6-8------- 9--A--9-7------- 5-----------.... "
             "A--B--A-D------- D--C--B-8------- 9-----A-9---7--- 9-------....5-7-",
     .secondMelody = "8---A---C------- B--C--B-9------- A--B--A-C------- --------....C-A- "
                     "D---A---8------- 9--A--9-B------- D--C--B-8------- 7--8--7-5---....",
     .stabs = "x-----x-----x---", .distortion = 0.2f, .ducking = 0.35f, .loudness = -17, .leadWave = Wave::Triangle,
     .drums = Drums::Machine,
     .sections = {
        {4, "PAL", 0.2f},
        {4, "PABL", 0.35f},
        {8, "PABKSHCMX", 0.7f},
        {4, "PABKH", 0.5f},
        {4, "PA", 0.3f},
     }},

    // Menu: a little brisker, with a club's drums
    {.event = "Music/Frontend", .take = 2, .tempo = 108, .key = A2, .chords = {6, 7, 1, 1, 4, 7, 3, 5},
     .kick = "x.......x.x.....", .snare = "....x.......x..o", .hats = "..x.o.x...x.o.xo",
     .bass = "1--..1--5--..8--", .arpeggio = "5.3.1.3.5.3.6.3.",
     .lead = "8-----A-8---6--- 7-----9-B------- C-----A-8------- 5---8---A------- "
             "B-----A-8---6--- 9-----7-9------- A-----C-A---7--- 9-----------5-7-",
     .secondMelody = "3---1---6------- 4---2---7------- 5---3---8------- 5-------3------- "
                     "6---4---8------- 7---4---9------- 7---5---A------- 9---7---5-------",
     .stabs = "x.....x.........", .distortion = 0.2f, .ducking = 0.3f, .loudness = -17, .leadWave = Wave::Triangle,
     .sections = {
        {4, "PAL", 0.25f},
        {4, "PABKL", 0.4f},
        {8, "PABKSHMCX", 0.6f},
        {4, "PABKH", 0.4f},
        {8, "PABKSHLX", 0.7f},
        {4, "PA", 0.35f},
     }},

    // Race: a straight beat, as in a club
    {.event = "Music/Racing", .take = 0, .tempo = 128, .key = D2, .chords = {1, 1, 6, 7, 1, 3, 6, 7},
     .kick = "x...x...x...x...", .snare = "....x.......x...", .hats = "o.x.o.x.o.x.o.xo",
     .bass = "11811181118151.8", .arpeggio = "1354135465431354",
     .lead = "8--7--5---4-3--- 4--3--1-------3- 6--8--6---3-1--- 7--5--4---2----- "
             "8--7--5---4-5--- 7--5--3-----5-7- A--8--6---3-6--- 9--7--4---7-----",
     .secondMelody = "5---8---A-----8- 8-----5--------- 6---8---A---8-6- 9-----7--------- "
                     "A-----8-5------- 7---A---C-A-7--- 8---A---8---6--- 9---B---9-7-----",
     .stabs = "x..x..x.....x.x.", .distortion = 0.9f, .ducking = 0.6f, .loudness = -19, .leadWave = Wave::Saw,
     .sections = {
        {4, "KHBAX", 0.25f},
        {8, "KSHBACLFX", 0.5f},
        {4, "PAR", 0.35f},
        {8, "KSHBPAMCFX", 0.8f},
        {8, "KSHBACLFX", 0.6f},
        {8, "KSHBPLMCFX", 0.9f},
     }},

    // Race: very fast, with broken beats
    {.event = "Music/Racing", .take = 1, .tempo = 172, .key = G2, .chords = {1, 1, 6, 6, 3, 3, 7, 7},
     .kick = "x.........x.....x.......x.x.....", .snare = "....x..o.o..x...", .hats = "x.o.x.o.x.o.x.oo",
     .bass = "1-----..1-..5-7-1-----..8-7-5-..", .arpeggio = "1...3...5...4...6...5...4...3...",
     .lead = "5-------8------- 7---5---3------- 6-------8------- A---8---6------- "
             "5-------7------- A---8---7------- 9-------7------- 7---4---2-------",
     .secondMelody = "8---..7-8---A--- 8-------5------- 8---..6-8---A--- A-------8------- "
                     "A---..7-A---C--- C-------A------- B---..9-7---9--- 9-------7-------",
     .stabs = "x.....x.........", .distortion = 1.6f, .ducking = 0.35f, .loudness = -19, .leadWave = Wave::Square,
     .drums = Drums::Live,
     .sections = {
        {8, "KHPAX", 0.3f},
        {8, "KSHBPALFX", 0.6f},
        {4, "PAR", 0.3f},
        {12, "KSHBPAMFX", 0.8f},
        {8, "KSHBACFX", 0.65f},
        {8, "KSHBPALFX", 0.7f},
        {12, "KSHBPLMFX", 0.9f},
     }},

    // Race: heavy guitars over half-time drums
    {.event = "Music/Racing", .take = 2, .tempo = 140, .key = A1, .chords = {1, 1, 6, 7, 1, 1, 4, 5},
     .kick = "x.....x...x...x.x..x..x...x.....", .snare = "........x.......", .hats = "x.x.x.x.x.x.xoxo",
     .bass = "1.11..1.8.1.5.7.1.11..1.8.7.5.4.", .arpeggio = "1.3.5.3.6.5.3.5.",
     .lead = "5---..5-7-5-3--- 4---..3-1------- 8---..8-A-8-6--- 7-------4------- "
             "5---..5-7-8-A--- 8-------5------- 6---..6-8-6-4--- 5-------2-------",
     .secondMelody = "8-8-..A-8-5----- 8-8-..A-C-A----- A-A-..8-6-8----- 9-9-..7-9-B----- "
                     "8-8-..A-8-5----- C---A---8------- B---A-8-6------- 9---C---9-------",
     .stabs = "x--x--x-....x-x-", .distortion = 2.4f, .ducking = 0.4f, .loudness = -19, .leadWave = Wave::Saw,
     .drums = Drums::Machine, .hasGuitars = true,
     .sections = {
        {4, "KHBAX", 0.3f},
        {8, "KSHBACLFX", 0.6f},
        {4, "PAKR", 0.4f},
        {8, "KSHBCMPFX", 0.8f},
        {8, "KSHBACFX", 0.65f},
        {8, "KSHBPCLFX", 0.7f},
        {8, "KSHBCLMFX", 0.9f},
     }},

    // Race: slow and dark
    {.event = "Music/Racing", .take = 3, .tempo = 112, .key = D2, .chords = {1, 7, 6, 7, 1, 3, 4, 7},
     .kick = "x.......x.x.....", .snare = "....x.......x...", .hats = "x.x.x.x.x.x.x.xo",
     .bass = "1.1.1.8.1.1.8.7.", .arpeggio = "..1...3...5...3.",
     .lead = "5-------3---4-5- 4-------2------- 3-------1---2-3- 2-----4-7------- "
             "8-------5---7-8- 7-------5------- 6---8---6---5-4- 4---7---9-------",
     .secondMelody = "8-----A-C------- B-----9-B------- A-----8-A---9-8- 9-------7---9-B- "
                     "C-----A-8------- C-----A-7------- 8---B---D---B--- B-------9---7---",
     .stabs = "....x.....x.....", .distortion = 0.5f, .ducking = 0.45f, .loudness = -19, .leadWave = Wave::Triangle,
     .drums = Drums::Machine,
     .sections = {
        {4, "KHBAX", 0.3f},
        {8, "KSHBPALX", 0.5f},
        {4, "PAR", 0.35f},
        {8, "KSHBPAMCFX", 0.8f},
        {8, "KSHBPALX", 0.6f},
        {4, "KSHBPLMCFX", 0.9f},
     }},

    // Race: fast rock
    {.event = "Music/Racing", .take = 4, .tempo = 156, .key = A1, .chords = {1, 1, 7, 7, 6, 6, 4, 5},
     .kick = "x.x...x...x...x.", .snare = "....x.......x...", .hats = "x.x.x.x.x.x.x.xo",
     .bass = "1.1.1.1.1.1.3.4.1.1.1.1.5.4.3.2.", .arpeggio = "1...5...3...6...",
     .lead = "8-.8-.5-8---7-5- 3---5---1------- 7-.7-.4-7---5-4- 2---4---7------- "
             "8-.8-.6-8---A-8- 6---8---3------- 6-.6-.4-6---8-6- 7---5---9-------",
     .secondMelody = "C-------A------- 8---A---C------- B-------9------- 7---9---B------- "
                     "A-------D------- D---A---8------- B-------D------- C-------9---7---",
     .stabs = "x-----x-----x-x-", .distortion = 1.8f, .ducking = 0.4f, .loudness = -18, .leadWave = Wave::Square,
     .drums = Drums::Live, .hasGuitars = true,
     .sections = {
        {4, "KHBPCX", 0.3f},
        {8, "KSHBCLFX", 0.6f},
        {4, "PAR", 0.4f},
        {8, "KSHBPCMFX", 0.85f},
        {8, "KSHBACFX", 0.65f},
        {8, "KSHBACLFX", 0.7f},
        {8, "KSHBPCLMFX", 0.9f},
     }},

    // Race: a swinging beat
    {.event = "Music/Racing", .take = 5, .tempo = 104, .key = G1, .chords = {1, 4, 6, 5, 1, 4, 3, 7},
     .kick = "x..x..x...x.....", .snare = "....x.......x..o", .hats = "x.xox.x.x.xox.xo",
     .bass = "1--1..5-..1-8.7.", .arpeggio = "1.3.5.6.5.3.5.3.",
     .lead = "5---8---5---4-3- 4-----6-8------- A---8---6---8-A- 9-------7---5--- "
             "5---8---A---9-8- B-----A-8------- 7---5---3---5-7- 9-------7-------",
     .secondMelody = "8-.8-.A-8---5--- 8-.8-.B-8---6--- A-.A-.D-A---8--- 9-.9-.C-9---7--- "
                     "C-.C-.A-C---8--- B-.B-.8-B---D--- C-.C-.A-7---5--- B---9---7-------",
     .stabs = "x......x..x.....", .distortion = 1.2f, .ducking = 0.5f, .loudness = -19, .leadWave = Wave::Saw,
     .drums = Drums::Machine, .swing = 0.22f,
     .sections = {
        {4, "KHBAX", 0.3f},
        {8, "KSHBALFX", 0.55f},
        {4, "PBAR", 0.35f},
        {8, "KSHBPAMCFX", 0.85f},
        {8, "KSHBACLFX", 0.65f},
        {4, "KSHBPLMCFX", 0.9f},
     }},

    // Tutorial, while the player reads: calm, almost without drums
    {.event = "Music/TutorialText", .take = 0, .tempo = 90, .key = A2, .chords = {1, 6, 3, 7},
     .kick = "x...............", .snare = "................", .hats = "....o.......o...",
     .bass = "1-------5---1---", .arpeggio = "1.3.4.3.5.3.4.3.",
     .lead = "5-------3------- 1--------------- 5-------7------- 4-------2-------",
     .stabs = "x...............", .distortion = 0, .ducking = 0, .loudness = -17, .leadWave = Wave::Triangle,
     .sections = {
        {4, "PA", 0.2f},
        {8, "PABHL", 0.4f},
        {4, "PAB", 0.25f},
     }},

    // Tutorial, in its films: tension that grows
    {.event = "Music/TutorialCinematic", .take = 0, .tempo = 100, .key = D2, .chords = {1, 1, 6, 6, 4, 4, 5, 5},
     .kick = "x.....x.........", .snare = "........o.......", .hats = "o.o.o.o.o.o.o.o.",
     .bass = "1.1.1.1.1.1.3.2.", .arpeggio = "1..3..5..3..6.5.",
     .lead = "1-------3------- 5-------1------- 6-------8------- 3--------------- "
             "4-------6------- 8--------------- 7-------5------- 5-------........",
     .stabs = "x.......x.......", .distortion = 0.6f, .ducking = 0.2f, .loudness = -16, .leadWave = Wave::Saw,
     .drums = Drums::Live,
     .sections = {
        {4, "PB", 0.2f},
        {8, "PBKHX", 0.45f},
        {8, "PBKSHCLXR", 0.8f},
     }},

    // Tutorial, while the player drives: rock with guitars
    {.event = "Music/TutorialGame", .take = 0, .tempo = 120, .key = A1, .chords = {1, 6, 3, 7},
     .kick = "x...x...x...x...", .snare = "....x.......x...", .hats = "..x...x...x...xo",
     .bass = "1.1.8.1.1.8.5.7.", .arpeggio = "1.3.5.4.6.4.5.3.",
     .lead = "5---3-5-8---7-5- 6---8-6-3------- 5---7-8-A---8-7- 7---5-4-2------- "
             "8---7-5-3------- 8---A-8-6------- A---C-A-7------- 9---7-9-B-------",
     .stabs = "x..x..x.........", .distortion = 0.7f, .ducking = 0.5f, .loudness = -18, .leadWave = Wave::Square,
     .drums = Drums::Live, .hasGuitars = true,
     .sections = {
        {4, "KHBPAX", 0.45f},
        {8, "KSHBAPCFX", 0.6f},
        {4, "BPALR", 0.45f},
        {8, "KSHBPALCX", 0.8f},
     }},
};
// clang-format on

const std::vector<Song>& Songs() { return songs; }

}  // namespace content::sounds
