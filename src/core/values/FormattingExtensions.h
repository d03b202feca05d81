#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Numbers as the interface shows them. "<sprite=N>" is an icon of the icon sheet inside the text.
namespace vexa {

std::string ToLapTimeFormat(float seconds);  // 83.456 -> "1:23.456"
// "12,345", with the icon of the currency, if one is named. For CURRENCY_AD, with which the player pays by watching an
// advertisement, the text is "Free" instead of the amount.
std::string ToMoneyFormat(int amount, std::string_view currencyId = "");
std::string ToMoneyFormat(float amount, std::string_view currencyId = "");
std::string ToMoneyFormatOrFree(int amount);  // "Free" for 0
std::string ToTrophiesFormat(int amount);     // with the icon of a trophy
std::string ToChestPointsFormat(int amount);  // with the icon of chest points
std::string ToUnitAmountFormat(int amount);   // "x12"
std::string ToPercentFormat(int percentage);  // "20%"
std::string ToPerkFormat(float value);        // "+0.5"
// "3 cards". The word is the translation of `term`; for an amount of 1 it is the translation of `term` + "/One".
std::string ToCountFormat(int amount, std::string_view term);
std::string ToEventTierIcon(int tier);                               // "-" for a tier outside of 1 to 5
char DecimalPoint();                                                 // of the chosen language
std::string ToDecimalFormat(double value, int digits);               // "1.5"
std::string ToPriceFormat(double price, std::string_view currency);  // "€3.99", for "EUR"
std::string ToDateFormat(std::int64_t unixSeconds);                  // "9 Mar 2026"
std::string ToPositionFormat(int pos);                               // "1st"
// "1st", with separate font sizes for the number and for its ending.
std::string ToPositionFormat(int pos, int numberSize, int suffixSize);

}  // namespace vexa
