#pragma once

// What the player could do in his garage now: cars that could rise a level, parts that would make the car that he races
// noticeably stronger, and fitted parts that could rise a level.
namespace vexa::GarageNews {

int Count();
// True when something has been added since the player last looked.
bool IsNew();
// Called when the player looks at his cards: what is there now is no news any more.
void MarkAsSeen();

}  // namespace vexa::GarageNews
