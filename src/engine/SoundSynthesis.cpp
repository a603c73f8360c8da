#include "engine/SoundSynthesis.h"

#include <complex>
#include <cstring>
#include <numbers>
#include <numeric>
#include <span>
#include <sstream>

namespace {
constexpr int sampleRate = 22050;
constexpr double maxSeconds = 300;
constexpr double releaseSeconds = 4;        // Added at the end for the decay of the last notes.
constexpr std::size_t maxNoteCount = 4000;  // Each note takes up to a third of a millisecond to compute.
using Samples = std::vector<float>;

int sampleCount(double seconds) {
    return int(seconds * sampleRate);
}

// A random generator with a fixed seed, so that a sound is the same each time.
struct Noise {
    std::uint32_t state = 12345;
    float next() {
        state = state * 1664525 + 1013904223;
        return float(std::int32_t(state)) / 2147483648.0f;
    }
};

struct Note {
    double frequency, seconds, volume;
};

// Plucked string synthesis (Karplus-Strong): a delay line as long as the period is fed back through a low-pass filter.
// The line starts with the shape of a string that is pulled aside, and some noise for the plucking finger.
void addPluckedString(std::span<float> output, const Note& note, Noise& noise) {
    const double period = sampleRate / note.frequency - 0.5;
    const int size = std::max(2, int(period - 0.1));
    const float shift = float(period - size), tune = (1 - shift) / (1 + shift);
    const double decaySeconds = std::clamp(600 / note.frequency, 1.0, 3.0);
    const float loss = float(std::pow(0.001, 1 / (note.frequency * decaySeconds)));
    std::vector<float> string(size);
    float soft = 0;
    for (int i = 0; i < size; ++i) {
        soft += 0.45f * (noise.next() - soft);
        string[i] = std::min(5.0f * float(i), 1.25f * float(size - i)) / float(size) + 0.3f * soft;
    }
    const float mean = std::accumulate(string.begin(), string.end(), 0.0f) / float(size);
    for (float& sample : string) sample -= mean;  // The feedback would keep a constant part of the signal.
    float previous = 0, previousSmooth = 0, tuned = 0;
    const int count = std::min(int(output.size()), sampleCount(decaySeconds));
    for (int i = 0, position = 0; i < count; ++i, position = (position + 1) % size) {
        const float current = string[position], smooth = loss * 0.5f * (current + previous);
        previous = current;
        tuned = tune * (smooth - tuned) + previousSmooth;  // An all-pass filter for the fraction of the period.
        previousSmooth = smooth;
        string[position] = tuned;
        output[i] += float(note.volume) * 1.4f * current;
    }
}

// A bamboo flute has few overtones, some breath noise and a vibrato that starts late.
void addFlute(std::span<float> output, const Note& note, Noise& noise) {
    const double attack = 0.09, release = 0.2;
    const int count = std::min(int(output.size()), sampleCount(note.seconds + release));
    std::complex<float> wave = 1, turn;
    float breath = 0;
    for (int i = 0; i < count; ++i) {
        const double time = double(i) / sampleRate;
        if (i % 64 == 0) {
            const double vibrato = 0.006 * std::clamp(time - 0.4, 0.0, 1.0) * std::sin(time * 32);
            turn = std::polar(1.0f, float(2 * std::numbers::pi * note.frequency * (1 + vibrato) / sampleRate));
            wave /= std::abs(wave);
        }
        wave *= turn;
        breath += 0.2f * (noise.next() - breath);
        const double rise = std::min(1.0, time / attack),
                     fall = std::clamp((note.seconds + release - time) / release, 0.0, 1.0);
        const float sine = wave.imag(), second = 2 * sine * wave.real(), third = sine * (3 - 4 * sine * sine);
        output[i] +=
            float(note.volume * rise * fall * fall) * (0.5f * sine + 0.13f * second + 0.05f * third + 0.05f * breath);
    }
}

struct Partial {
    double frequencyRatio, volume;
    double decaySeconds;  // The time in which the volume falls to a thousandth.
};

// Instruments that are struck sound as several inharmonic partials. `pitchBend` is the share by which the pitch is
// higher at the start, as for the skin of a drum.
void addStruckTones(std::span<float> output, const Note& note, const std::vector<Partial>& partials,
                    double pitchBend = 0) {
    for (const Partial& partial : partials) {
        const int count = std::min(int(output.size()), sampleCount(partial.decaySeconds));
        const double loss = std::pow(0.001, 1 / (partial.decaySeconds * sampleRate));
        std::complex<float> wave = float(note.volume * partial.volume), turn;
        for (int i = 0; i < count; ++i) {
            if (i % 32 == 0) {
                const double bend = 1 + pitchBend * std::exp(-30.0 * i / sampleRate);
                const double angle = 2 * std::numbers::pi * note.frequency * partial.frequencyRatio * bend / sampleRate;
                if (angle > 3) break;
                turn = std::polar(float(loss), float(angle));
            }
            wave *= turn;
            output[i] += wave.imag();
        }
    }
}

// The noise of the stroke is loud, because small loudspeakers reproduce little of the low tones.
void addDrum(std::span<float> output, const Note& note, Noise& noise) {
    addStruckTones(output, note, {{1, 0.8, 0.7}, {1.6, 0.25, 0.35}, {2.3, 0.12, 0.2}}, 0.7);
    float soft = 0;
    const int count = std::min(int(output.size()), sampleCount(0.05));
    for (int i = 0; i < count; ++i) {
        soft += 0.3f * (noise.next() - soft);
        output[i] += soft * float(note.volume) * 2 * (1 - float(i) / float(count));
    }
}

void addNote(const std::string& instrument, std::span<float> output, const Note& note, Noise& noise) {
    if (instrument == "flute") return addFlute(output, note, noise);
    if (instrument == "drum") return addDrum(output, note, noise);
    if (instrument == "wood") return addStruckTones(output, note, {{1, 0.6, 0.12}, {2.7, 0.3, 0.07}, {5.1, 0.1, 0.03}});
    if (instrument == "bell")
        return addStruckTones(output, note,
                              {{1, 0.4, 2.4}, {2, 0.25, 1.6}, {2.76, 0.2, 1.1}, {5.4, 0.1, 0.5}, {8.9, 0.05, 0.2}});
    if (instrument == "gong")
        return addStruckTones(
            output, note,
            {{1, 0.4, 3.5}, {1.48, 0.25, 3}, {2.1, 0.2, 2.4}, {2.56, 0.15, 1.8}, {3.4, 0.12, 1.2}, {4.8, 0.1, 0.6}},
            -0.04);
    addPluckedString(output, note, noise);
}

// Returns the frequency of a note such as "A4" or "C#5", or 0 if the name is invalid.
double frequencyOf(std::string_view name) {
    constexpr int semitonesAboveC[] = {9, 11, 0, 2, 4, 5, 7};  // For the notes A to G.
    const bool isSharp = name.size() == 3 && name[1] == '#';
    if (name.size() != (isSharp ? 3 : 2) || name[0] < 'A' || name[0] > 'G') return 0;
    const int octave = name.back() - '0';
    if (octave < 0 || octave > 8) return 0;
    return 440 * std::pow(2, (semitonesAboveC[name[0] - 'A'] + isSharp - 9) / 12.0 + octave - 4);
}

// Simulates a small room with several echoes, each fed back through a low-pass filter.
void addReverb(Samples& samples, float amount) {
    struct Echo {
        std::size_t delay;
        Samples line;
    } echoes[] = {{655}, {818}, {906}, {964}, {1171}};
    constexpr std::size_t block = 512;  // Must be shorter than every delay.
    for (Echo& echo : echoes) echo.line.resize(echo.delay + 1 + block);
    for (std::size_t start = 0; start < samples.size(); start += block) {
        const std::size_t count = std::min(block, samples.size() - start);
        float sum[block] = {};
        for (auto& [delay, line] : echoes) {
            float* const now = line.data() + delay + 1;
            const float *const past = line.data() + 1, *const before = line.data();
            for (std::size_t i = 0; i < count; ++i) {
                const float echo = 0.52f * past[i] + 0.32f * before[i];
                sum[i] += echo;
                now[i] = samples[start + i] + echo;
            }
            std::copy(line.begin() + std::ptrdiff_t(count), line.end(), line.begin());
        }
        for (std::size_t i = 0; i < count; ++i) samples[start + i] += amount * 0.35f * sum[i];
    }
}

std::string wavOf(const Samples& samples, double volume) {
    float peak = 0.001f;
    for (const float sample : samples) peak = std::max(peak, std::abs(sample));
    const auto bytes = std::uint32_t(samples.size() * 2);
    struct {
        char riff[4] = {'R', 'I', 'F', 'F'};
        std::uint32_t rest;
        char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
        std::uint32_t formatSize = 16;
        std::uint16_t pcm = 1, channels = 1;
        std::uint32_t samplesPerSecond = sampleRate, bytesPerSecond = sampleRate * 2;
        std::uint16_t frame = 2, bits = 16;
        char data[4] = {'d', 'a', 't', 'a'};
        std::uint32_t size;
    } const head{.rest = 36 + bytes, .size = bytes};
    std::string wav(sizeof head + bytes, '\0');
    std::memcpy(wav.data(), &head, sizeof head);
    const float scale = float(volume) * 32000 / peak;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const auto level = std::int16_t(samples[i] * scale);
        std::memcpy(wav.data() + sizeof head + 2 * i, &level, 2);
    }
    return wav;
}
}  // namespace

std::string synthesizeWav(const Json& description) {
    constexpr double maxVolume = 10;  // The result is normalized, so only the ratio between the parts matters.
    const double stepSeconds = std::clamp(description["seconds"].toDouble(0.12), 0.01, 10.0),
                 reverb = std::clamp(description["room"].toDouble(0.2), 0.0, 1.0);
    struct Event {
        std::string instrument;
        int start;
        Note note;
    };
    std::vector<Event> events;
    double end = 0;
    Noise noise;
    for (const Json& part : description.has("parts") ? description["parts"] : description) {
        double time = 0;
        const double loudness = std::clamp(part["volume"].toDouble(1), 0.0, maxVolume);
        std::istringstream notes(part["notes"].toString("A4"));
        for (std::string token; notes >> token && time < maxSeconds;) {
            const std::size_t colon = std::min(token.find(':'), token.size());
            const double steps = Json(token.substr(std::min(colon + 1, token.size()))).toDouble(1);
            const double seconds = std::clamp(stepSeconds * steps, 0.0, maxSeconds);
            std::istringstream together(token.substr(0, colon));
            for (std::string name; std::getline(together, name, '+') && events.size() < maxNoteCount;)
                if (const double frequency = frequencyOf(name); frequency > 0) {
                    const double volume = loudness * (1 + 0.1 * noise.next());  // Small variations sound natural.
                    events.push_back({part["instrument"].toString(), sampleCount(time), {frequency, seconds, volume}});
                }
            time += seconds;
        }
        end = std::max(end, time);
    }

    Samples samples(sampleCount(end + releaseSeconds));
    for (const Event& event : events)
        addNote(event.instrument, std::span(samples).subspan(std::size_t(event.start)), event.note, noise);
    if (reverb > 0) addReverb(samples, float(reverb));
    const auto length = std::size_t(sampleCount(end));
    if (description["loop"].toBool()) {
        for (std::size_t i = length; i < samples.size() && length > 0; ++i) samples[i % length] += samples[i];
        samples.resize(length);
    } else {
        const auto isAudible = [](float sample) { return std::abs(sample) > 0.001f; };
        samples.erase(std::find_if(samples.rbegin(), samples.rend(), isAudible).base(), samples.end());
    }
    return wavOf(samples, std::clamp(description["volume"].toDouble(1), 0.0, 1.0));
}
