import { useEffect, useState } from 'react';
import { Image, ImageBackground, StyleSheet, Text, View } from 'react-native';
import { Colors, Images, Look } from '../../shell/theme';
import { Spinner } from '../../widgets/Spinner';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';

type QuestionStartProps = {
  points: number;
  timeLimitSeconds: number;
  /** Returns false if the question can no longer be started. */
  onStart: () => boolean;
};

/**
 * After this time, "Start" can be pressed again. Normally the timer has started by then, because this device starts it
 * if the server doesn't reply.
 */
const QUESTION_START_TIMEOUT_MS = 6000;

/** Covers a timed question until its timer is started, so that the learner can't read it before. */
export function QuestionStart({ points, timeLimitSeconds, onStart }: QuestionStartProps) {
  const [isStarting, setStarting] = useState(false);
  useEffect(() => {
    if (!isStarting) return;
    const timer = setTimeout(() => setStarting(false), QUESTION_START_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [isStarting]);

  return (
    <ImageBackground
      source={Images.mcq_blur_question}
      resizeMode="stretch"
      blurRadius={5}
      style={styles.question}
      imageStyle={styles.fill}
    >
      <ImageBackground
        source={Images.mcq_indiv_timer_background}
        resizeMode="cover"
        style={styles.card}
        imageStyle={styles.fill}
      >
        <Text role="heading" aria-level={2} style={textStyles.heading}>
          Question
        </Text>
        <Text style={[textStyles.text, styles.text]}>
          Score: {points} point(s) - Time: {timeLimitSeconds} second(s)
        </Text>
        <Touch
          aria-label="Start"
          aria-busy={isStarting}
          disabled={isStarting}
          onPress={() => setStarting(onStart())}
          style={styles.start}
        >
          {isStarting ? (
            <Spinner color={Colors.white} />
          ) : (
            <View style={styles.caption}>
              <Image source={Images.mcq_timer_play} style={styles.play} />
              <Text style={styles.startText}>Start</Text>
            </View>
          )}
        </Touch>
      </ImageBackground>
    </ImageBackground>
  );
}

const styles = StyleSheet.create({
  question: { minHeight: 270, padding: 2 },
  fill: { width: '100%', height: '100%', borderRadius: Look.radius.card },
  card: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Look.space.xs,
    padding: Look.space.m,
    ...Look.card,
  },
  text: { textAlign: 'center' },
  start: {
    width: 84,
    height: 84,
    marginTop: Look.space.m,
    borderRadius: 42,
    backgroundColor: Colors.blue,
    ...Look.largeShadow,
  },
  caption: { alignItems: 'center', gap: 2 },
  play: { width: 30, height: 30 },
  startText: { ...textStyles.strong, color: Colors.white },
});
