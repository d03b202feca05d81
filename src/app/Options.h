#pragma once

#include <optional>
#include <string>
#include <vector>

namespace vexa {

// What the command line asks for.
struct Options {
    bool Headless = false;
    std::string Data;           // this player's folder
    std::string Server;         // the folder of the servers that run inside the game
    int Later = 0;              // seconds by which the clock of these servers is ahead
    std::string Connect;        // host and port of a separate server
    std::string Certificate;    // file: the only certificate that the separate server may show
    std::string Password;       // what the separate server asks of every game
    std::string Relay;          // host and port of a separate relay
    std::string Content;        // the folder to read instead of the game's own content
    std::string Show;           // shown instead of the game: a scene, a template, or a car as car/NAME
    std::string Picture;        // saved after `At` seconds, then the program ends
    float At = 0;               // seconds
    std::string Script;         // a file of taps, keys and waits, see Script.h
    std::string Proofread;      // the language in which the shown texts are checked for faults
    std::string Listen;         // the WAV file in which the game's sound is saved
    std::optional<int> Monkey;  // if set, a monkey plays: random taps and keys, with this seed
    float For = 300;            // seconds that the monkey plays
    std::optional<int> Seed;    // games with the same seed draw the same random numbers
    int Width = 1280, Height = 720;
    bool Fullscreen = false;
    bool Developer = false;              // cheats and tuning panels
    bool Help = false;                   // lists the options instead of starting the game
    std::string Command;                 // work to do instead of the game, such as the report --handling
    std::vector<std::string> Arguments;  // what the command gets: everything after it

    // Prints a message and returns nothing when the arguments can't be understood.
    static std::optional<Options> Parse(const std::vector<std::string>& arguments);
    static void PrintHelp();
};

}  // namespace vexa
