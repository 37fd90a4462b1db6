#pragma once
// What the game is called, in all languages.

constexpr char GAME_NAME[] = "Brimvale Legends";
