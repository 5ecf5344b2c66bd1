import { useEffect, useEffectEvent } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { ToastHelper } from '../shell/store/ToastHelper';
import { Look } from '../shell/theme';
import { Dialog } from '../widgets/layers/Dialog';
import { Sheet, SheetOption } from '../widgets/layers/Sheet';
import { openDocument } from '../widgets/media/openDocument';
import { Spinner } from '../widgets/Spinner';
import { textStyles } from '../widgets/textStyles';

/** Menu that exports the open plan as a PDF. The button that opens the menu is in the header, `PlanShareNavBar`. */
export function PlanExport({ planId }: { planId: number | undefined }) {
  const send = useSend();
  const isMenuOpen = useRead(StoreSelectors.getUiPlanActionSheet);
  const isGenerating = useRead(StoreSelectors.getPlannerGeneratingPdf);
  const pdf = useRead(StoreSelectors.getPlannerPdf);
  useEffect(() => {
    if (!pdf) return;
    send(ActionCreators.plannerGetPdfSuccess(''));
    void openDocument(pdf, 'Unable to load PDF, please try again');
  }, [pdf, send]);
  // Cancel the export when the page closes. Otherwise, the PDF would later open on top of another page.
  const cancel = () => void send(ActionCreators.plannerGetPdfFailure());
  const cancelExport = useEffectEvent(cancel);
  useEffect(() => () => cancelExport(), []);

  const close = () => send(ActionCreators.uiPlanSetActionSheet(false));
  const startExport = () => {
    close();
    if (planId) send(ActionCreators.plannerGetPdfAttempt(planId));
    // A plan without an id was created offline. The server doesn't have the plan yet, so it can't create the PDF.
    else ToastHelper.showError('Failed to export to PDF', 'Please try again later');
  };
  return (
    <>
      <Sheet isOpen={isMenuOpen} onClose={close}>
        <SheetOption text="Export to PDF" icon="file-text" onPress={startExport} />
        <SheetOption text="Cancel" icon="x" onPress={close} />
      </Sheet>
      <Dialog isOpen={isGenerating} onClose={cancel} aria-label="Generating PDF">
        <View style={styles.wait}>
          <Text style={textStyles.title}>Generating PDF</Text>
          <Spinner size="large" />
          <Text style={textStyles.text}>This may take a minute or two..</Text>
        </View>
      </Dialog>
    </>
  );
}

const styles = StyleSheet.create({ wait: { alignItems: 'center', gap: Look.space.l } });
