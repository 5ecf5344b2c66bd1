import type { ComponentType } from 'react';
import { StyleSheet, Text } from 'react-native';
import { Look } from '../../shell/theme';
import { ErrorBoundary } from '../ErrorBoundary';
import { textStyles } from '../textStyles';

/** Wraps a list item: if a record cannot be rendered, only its item shows an error, not the whole page. */
export function withErrorBoundary<Props extends object>(Item: ComponentType<Props>) {
  return function ItemWithErrorBoundary(props: Props) {
    return (
      <ErrorBoundary
        resetKey={props}
        fallback={() => <Text style={styles.broken}>This entry cannot be shown.</Text>}
      >
        {() => <Item {...props} />}
      </ErrorBoundary>
    );
  };
}

const styles = StyleSheet.create({
  broken: { ...textStyles.small, padding: Look.space.m, textAlign: 'center' },
});
