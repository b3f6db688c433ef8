// The topic of a reply of 1 MB, which is found on the main thread, beside lower-casing that text.

#include "bench/Figures.h"
#include "engine/sponsor/SponsorTopic.h"

#include <QString>

#include <functional>

static double timeOf(const std::function<void()> &work)
{
    std::vector<double> times;
    for (int run = 0; run < 15; ++run) {
        const double start = workingTime();
        work();
        times.push_back(workingTime() - start);
    }
    return median(times);
}

static void measure(const char *name, const QString &sentence)
{
    // The last word decides, so all must be read.
    const QString reply = sentence.repeated(1'000'000 / sentence.toUtf8().size()) + "Postgres";
    const double time = timeOf([&] {
        if (classify(reply) != SponsorTopic::database)
            qFatal("The topic is wrong.");
    });
    printFigure(name, time, "ms", timeOf([&] { (void)reply.toLower(); }), atMost(20));
}

int main()
{
    measure("sponsor, topic of 1 MB", "The owls of the park sleep by day, and hunt at night in `old/oaks.ts`. ");
    measure("sponsor, topic of 1 MB in Russian", "Совы в парке спят днём, а ночью охотятся среди старых дубов. ");
}
