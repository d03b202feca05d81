#pragma once

// What the player could do in his garage now: cars that could rise a level, parts that would make the car that he races
// noticeably stronger, and those in it that could rise.
namespace vexa::GarageNews {

int Count();
// Something has joined since he last looked.
bool IsNew();
void Look();

}  // namespace vexa::GarageNews
