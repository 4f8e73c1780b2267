/*
 * Plays movies, sounds and stills in a component. Each movie has an Impl with its own thread,
 * which opens it and then, in a loop, works out the position, paints the frame that is due and
 * sleeps until the next. The player's methods change the shared state under the lock and, where
 * the picture may change, wake the thread. Finished pictures come back through an asynchronous
 * repaint, while a timer reports late failures and progress. Closing never waits for the thread:
 * the Impl is silenced and handed over, and a fresh one takes on the settings.
 */
#include <platform/LeftBehind.h>
#include <platform/TransferLimit.h>
#include <platform/media/FFmpeg.h>
#include <platform/media/InTime.h>
#include <platform/media/MoviePlayer.h>
#include <platform/media/OpenedMovie.h>

namespace media
{
    namespace
    {
        // Straight to multiplied alpha, as the toolkit's pictures have it.
        void premultiply (juce::Image::BitmapData& picture)
        {
            for (int y = 0; y < picture.height; ++y)
                for (int x = 0; x < picture.width; ++x)
                    reinterpret_cast<juce::PixelARGB*> (picture.getPixelPointer (x, y))->premultiply();
        }
    }

    // The thread opens the movie, from the web or a file, and then keeps the picture for "now" ready. Everything below `lock` belongs to
    // both threads. A closed movie is left to its thread, which may be in the midst of a large picture, and the player gets a new one.
    struct MoviePlayer::Impl : juce::Thread, juce::Timer, juce::AsyncUpdater
    {
        explicit Impl (MoviePlayer& p) : Thread ("Movie"), player (&p) {}
        // Waits without limit, because the thread uses these members to its end. That is why
        // players get rid of an Impl through end and don't destroy it themselves.
        ~Impl() override    { stopThread (-1); }

        static void end (std::unique_ptr<Impl> old)
        {
            old->fallSilent();
            LeftBehind::end (std::move (old));
        }

        // The new Impl has no thread until begin. It takes over what belongs to the player and not
        // to the movie; the size above all, since resized isn't called again for it. Position and
        // playing start afresh.
        static void close (std::unique_ptr<Impl>& impl)
        {
            auto closed = std::make_unique<Impl> (*impl->player);
            closed->requested = impl->requested;
            closed->shownSize = impl->shownSize;
            closed->looping = impl->looping;
            closed->volume = impl->volume;
            end (std::exchange (impl, std::move (closed)));
        }

        void fallSilent()
        {
            // A repaint that is still on its way finds null and does nothing. timerCallback
            // doesn't check for null, so the timer has to stop as well.
            player = nullptr;
            stopTimer();
            // Before the download is cancelled, so that fetch sees the wish to end as soon as it
            // is let go.
            signalThreadShouldExit();

            if (web != nullptr)
                web->cancel();

            // show takes the same lock and checks for the exit under it. Either the movie is
            // already in place and its sound is stopped here, or show finds the signal and drops
            // it.
            const std::lock_guard hold (lock);

            if (movie.sound != nullptr)
                movie.sound->stop();
        }

        // False: it can't be opened. That mostly shows at once, but for some movies a large picture is decoded first.
        static bool load (std::unique_ptr<Impl>& impl, const juce::String& name, std::function<OpenedMovie()> toOpen)
        {
            constexpr int noticedMs = 300, usualMs = 1000;
            close (impl);
            impl->begin (name, std::move (toOpen));
            const bool isForWindow = Patience::ofWindow (noticedMs) != Patience::endless;

            // A movie that is still being opened after the wait counts as loaded. If it fails
            // later, timerCallback tells. The thread sets failed before it signals, so failed is
            // settled once the wait succeeds.
            if (! impl->isOpened.wait (isForWindow ? noticedMs : usualMs) || ! impl->failed)
                return true;

            close (impl);
            return false;
        }

        void load (const juce::URL& url)
        {
            // web and playing are set before begin starts the thread, so the thread finds them
            // ready, and fallSilent can cancel the download at any time.
            web = std::make_unique<juce::WebInputStream> (url, false);
            web->withConnectionTimeout (15000);
            playing = requested = true;
            begin (url.toString (false), [this] { return fetch(); });
        }

        void begin (const juce::String& movie, std::function<OpenedMovie()> toOpen)
        {
            constexpr int messageInterval = 50;
            name = movie;
            open = std::move (toOpen);
            isOpen = true;
            startThread();
            startTimer (messageInterval);
        }

        void show (OpenedMovie opened)
        {
            const std::lock_guard hold (lock);

            // The player has closed this movie while it was being opened, and its sound must not
            // begin any more.
            if (threadShouldExit())
                return;

            movie = std::move (opened);

            if (movie.sound != nullptr)
            {
                // These may have been set while there was no sound to take them.
                movie.sound->setLooping (looping);
                movie.sound->setVolume (volume);

                if (playing)
                {
                    output->open();
                    movie.sound->play();
                }
            }

            // The time spent on opening must not count as played.
            measured = juce::Time::getMillisecondCounterHiRes();
        }

        //==========================================================================================================
        void run() override
        {
            readersEndWhen = [this] { return threadShouldExit(); };

            try
            {
                if (LeftBehind::awaitRoom (*this))
                    show (open());
            }
            catch (const Error& e)
            {
                // When the movie was closed, an error is just the result of breaking off and isn't
                // worth a line in the log.
                if (! threadShouldExit())
                    juce::Logger::writeToLog (name + ": " + e.text());

                failed = true;
            }

            // After a failure too, so that load doesn't sit out its whole wait.
            isOpened.signal();

            // A notify that comes during the painting isn't lost: it ends the next wait at once.
            while (! threadShouldExit() && ! failed)
                wait (drawPicture());

            endSound();
        }

        void endSound()
        {
            std::unique_lock hold (lock);
            const auto ended = std::move (movie.sound);
            // ended is destroyed before hold would be, so without this line the sound would be
            // taken down under the lock and hold up the player's methods.
            hold.unlock();
        }

        // Reading it in jumps would ask the server again for each of them.
        OpenedMovie fetch()
        {
            const juce::TemporaryFile file;

            if (! web->connect (nullptr) || web->getStatusCode() >= 400)
                throw Error (Error::cannotOpen, "The server doesn't have the preview.");

            {
                // Reaching the limit counts as a failure, since more may have followed. So does a
                // download shorter than the server announced: 4 MB of 5, for instance. An unknown
                // length is -1, and then one byte is enough. The block closes the file before it
                // is opened as a movie.
                const auto largest = TransferLimit::preview().fittingOnDriveOf (file.getFile(), TransferLimit::leftByFew).bytes;
                juce::FileOutputStream out (file.getFile());
                const auto written = out.writeFromInputStream (*web, largest);

                if (threadShouldExit() || out.getStatus().failed() || written == largest
                     || written < std::max<juce::int64> (1, web->getTotalLength()))
                    throw Error (Error::cannotOpen, "The preview didn't arrive whole.");
            }

            return openMovie (file.getFile());       // which stays readable without its name
        }

        // Returns how long this picture serves, in milliseconds; -1: until something changes.
        int drawPicture()
        {
            std::unique_lock hold (lock);
            const auto size = wantedSize();

            // Sleeps until resized wakes the thread.
            if (size.isOrigin())
                return -1;

            const auto now = currentPosition();
            const int index = movie.pictures != nullptr ? movie.pictures->frameAt (now) : 0;
            const bool isPlaying = playing;

            if (index != shownIndex || size != juce::Point<int> (picture.getWidth(), picture.getHeight()))
            {
                // Painting can take long, and paint and the controls need the lock meanwhile. The
                // movie can be used without it because only this thread replaces it. If the size
                // changes during the painting, the next round sees the difference and paints
                // again.
                hold.unlock();
                auto next = picturePainted (index, size);
                hold.lock();
                shownIndex = index;
                picture = std::move (next);
                triggerAsyncUpdate();
            }

            if (! isPlaying || movie.pictures == nullptr)
                return -1;

            const int last = movie.pictures->info().frames - 1;
            // After the last frame, the end of the movie is the next thing to wait for.
            const auto until = index < last ? movie.pictures->timeOf (index + 1) : movie.seconds;
            // The position is asked for anew, so that the painting time counts. With the next
            // frame at 0.40 s and the position at 0.37 s this gives about 30 ms. A late frame
            // gives 1 and not a negative number, which would mean waiting without end.
            return juce::jlimit (1, 1000, (int) std::ceil ((until - currentPosition()) * 1000));
        }

        // No larger than it is shown. Nothing while the player has no size: many only play sound.
        juce::Point<int> wantedSize() const
        {
            if (movie.width == 0 || shownSize.x <= 0 || shownSize.y <= 0)
                return {};

            // A movie of 1920 x 1080 shown at 640 x 360 is scaled down here. One of 320 x 240
            // keeps its size, and paint enlarges it.
            return { std::min (movie.width, shownSize.x), std::min (movie.height, shownSize.y) };
        }

        juce::Image picturePainted (int index, juce::Point<int> size)
        {
            // Cleared at first, and held in plain memory so that the frame can be written straight
            // into it.
            juce::Image next (juce::Image::ARGB, size.x, size.y, true, juce::SoftwareImageType());
            juce::Image::BitmapData pixels (next, juce::Image::BitmapData::readWrite);

            // An unreadable frame leaves the picture as it is and playing goes on. drawPicture
            // still notes it as shown and so doesn't try it again in each round.
            try
            {
                if (movie.pictures != nullptr)
                    movie.pictures->frame (index, { (juce::uint32*) pixels.data, size.x, size.y });
                else
                    ffmpeg::scale (movie.still.view(), { (juce::uint32*) pixels.data, size.x, size.y });
            }
            catch (const Error& e)
            {
                if (! threadShouldExit())
                    juce::Logger::writeToLog (e.text());
            }

            if ((movie.pictures != nullptr ? movie.pictures->info().depth : movie.still.depth) == 32)
                premultiply (pixels);

            return next;
        }

        void handleAsyncUpdate() override
        {
            if (player != nullptr)
                player->repaint();
        }

        void timerCallback() override
        {
            if (failed)
            {
                // Copied first, because closeMovie gives this Impl away and nothing of it may be
                // used after that.
                const auto tell = player->whenLateFails;
                player->closeMovie();

                if (tell != nullptr)
                    tell();

                return;
            }

            // The length is known once show has put the movie in place. This happens once for each
            // stream.
            if (web != nullptr && ! player->streamReady && duration() > 0)
            {
                player->streamPending = false;
                player->streamReady = true;
            }

            if (requested)
                player->sendChangeMessage();
        }

        //==========================================================================================================
        // The sound tells the time while a device plays it, else the clock does. The pictures wait a moment for a device that opens; when
        // it takes longer, the sound joins them where they are.
        double currentPosition()
        {
            // Needs the lock, since it doesn't only tell the position but moves it on.
            constexpr double late = 0.3;
            const auto now = juce::Time::getMillisecondCounterHiRes();
            const auto heard = movie.sound != nullptr ? movie.sound->position() : std::nullopt;
            // True only in the call in which the sound first gives a position after having had
            // none.
            const bool begins = ! std::exchange (isHeard, heard.has_value()) && isHeard;

            // If the pictures are at 1.5 s when the sound begins at 0, the sound jumps to 1.5.
            // With 0.3 s or less between them, the pictures follow the sound.
            if (begins && position - *heard > late)
                movie.sound->setPosition (position);
            else if (heard)
                position = *heard;
            else if (playing && (movie.sound == nullptr || ! output->isAwaited()))
                position += (now - measured) / 1000;

            // Also while paused, or the pause would be added once playing goes on.
            measured = now;

            // At 10.2 s in a movie of 10 s, looping goes on at 0.2 and otherwise the position
            // stays at 10. The test for a length keeps fmod from dividing by zero.
            if (position > movie.seconds)
                position = looping && movie.seconds > 0 ? std::fmod (position, movie.seconds) : movie.seconds;

            return position;
        }

        void moveTo (double seconds)
        {
            const std::lock_guard hold (lock);
            position = juce::jlimit (0.0, movie.seconds, seconds);
            measured = juce::Time::getMillisecondCounterHiRes();

            if (movie.sound != nullptr)
                movie.sound->setPosition (position);

            // Lets the thread paint the new place even when the movie is paused.
            notify();
        }

        void setPlaying (bool shouldPlay)
        {
            const std::lock_guard hold (lock);
            // Called for what it changes: the time up to now is settled under the old state before
            // playing takes the new one.
            currentPosition();
            playing = shouldPlay;

            if (movie.sound != nullptr)
                shouldPlay ? movie.sound->play() : movie.sound->stop();

            notify();
        }

        double duration() const
        {
            const std::lock_guard hold (lock);
            return movie.seconds;
        }

        MoviePlayer* player;                     // null: it has gone on without this one
        juce::String name;                       // for the log
        std::function<OpenedMovie()> open;
        // Stays signalled once it is set.
        juce::WaitableEvent isOpened { true };
        juce::SharedResourcePointer<SoundOutput> output;
        std::unique_ptr<juce::WebInputStream> web;
        // isOpen holds from begin on, while the movie is still being opened. requested is the
        // player's wish and passes to the next Impl; playing belongs to this movie.
        bool isOpen = false, requested = true;
        std::atomic<bool> failed { false };

        mutable std::mutex lock;
        OpenedMovie movie;
        juce::Image picture;
        juce::Point<int> shownSize;
        // -1 is no frame, so the first picture is always painted.
        int shownIndex = -1;
        double position = 0, measured = 0;       // seconds, and when that was
        bool playing = false, looping = false, isHeard = false;
        float volume = 1;
    };

    //==============================================================================================================
    MoviePlayer::MoviePlayer() : impl (std::make_unique<Impl> (*this)) {}
    // Through end, as Impl's destructor would wait for the thread.
    MoviePlayer::~MoviePlayer()    { Impl::end (std::move (impl)); }

    bool MoviePlayer::loadMovie (const juce::File& file, bool)
    {
        // The lambda runs on the movie's thread, perhaps after this method has returned, so it
        // holds its own copy of the file.
        return Impl::load (impl, file.getFullPathName(), [file] { return openMovie (file); });
    }

    bool MoviePlayer::loadSound (Input input)
    {
        // std::function wants something it can copy, hence the shared pointer. The input is moved
        // out when it is opened, so this works once.
        return Impl::load (impl, "Sound", [shared = std::make_shared<Input> (std::move (input))]
        {
            return openChangingSound (std::move (*shared));
        });
    }

    bool MoviePlayer::loadStill (juce::InputStream& picture, const juce::String& name)
    {
        // Read here, since the caller's stream may be gone when the thread gets to decode. The
        // lambda keeps the bytes alive for the stream that reads them in place.
        const auto bytes = std::make_shared<juce::MemoryBlock>();
        picture.readIntoMemoryBlock (*bytes);

        return Impl::load (impl, name, [bytes]
        {
            juce::MemoryInputStream in (*bytes, false);
            return showStill (readStill (in));
        });
    }

    bool MoviePlayer::loadMovieFromURL (const juce::URL& url, bool, juce::String)
    {
        if (! url.isWellFormed() || ! (url.getScheme() == "http" || url.getScheme() == "https"))
            return false;

        streamPending = true;
        streamReady = false;
        Impl::close (impl);
        impl->load (url);
        // Only says that the download has begun. A failure comes later, through whenLateFails.
        return true;
    }

    void MoviePlayer::closeMovie()
    {
        if (impl->isOpen)
            Impl::close (impl);

        // After close, which carries the old value over to the new Impl.
        impl->requested = false;
        repaint();
    }

    bool MoviePlayer::isMovieOpen() const    { return impl->isOpen; }

    void MoviePlayer::play()
    {
        if (! isMovieOpen())
            return;

        // At the end there is nothing left to play, so it begins again.
        if (! isLooping() && getPosition() >= getMovieDuration())
            goToStart();

        impl->output->open();
        impl->requested = true;
        impl->setPlaying (true);
    }

    void MoviePlayer::stop()
    {
        impl->requested = false;
        impl->setPlaying (false);
    }

    void MoviePlayer::goToStart()    { setPosition (0); }

    bool MoviePlayer::isPlaying() const
    {
        const std::lock_guard hold (impl->lock);
        // playing stays set at the end of a movie that doesn't loop, so the position has to be
        // compared too. Until the movie is open its length is 0 and this is false.
        return impl->playing && impl->movie.seconds > 0 && (impl->looping || impl->currentPosition() < impl->movie.seconds);
    }

    void MoviePlayer::setPosition (double seconds)    { impl->moveTo (seconds); }

    double MoviePlayer::getPosition() const
    {
        const std::lock_guard hold (impl->lock);
        return impl->currentPosition();
    }

    double MoviePlayer::getMovieDuration() const    { return impl->duration(); }

    void MoviePlayer::setLooping (bool shouldLoop)
    {
        const std::lock_guard hold (impl->lock);
        // Kept here as well, for a sound that is opened later.
        impl->looping = shouldLoop;

        if (impl->movie.sound != nullptr)
            impl->movie.sound->setLooping (shouldLoop);
    }

    bool MoviePlayer::isLooping() const
    {
        const std::lock_guard hold (impl->lock);
        return impl->looping;
    }

    void MoviePlayer::setMovieVolume (float volume)
    {
        const std::lock_guard hold (impl->lock);
        impl->volume = volume;

        if (impl->movie.sound != nullptr)
            impl->movie.sound->setVolume (volume);
    }

    void MoviePlayer::getMovieNormalSize (int& width, int& height) const
    {
        const std::lock_guard hold (impl->lock);
        width = impl->movie.width;
        height = impl->movie.height;
    }

    void MoviePlayer::paint (juce::Graphics& g)
    {
        const std::lock_guard hold (impl->lock);

        if (impl->picture.isValid())
            g.drawImage (impl->picture, getLocalBounds().toFloat());
    }

    void MoviePlayer::resized()
    {
        const std::lock_guard hold (impl->lock);
        // Kept even without a movie, so that the thread knows the size as soon as one is open.
        impl->shownSize = { getWidth(), getHeight() };
        impl->notify();
    }
}
